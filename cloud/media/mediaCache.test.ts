import { createMediaCache } from './mediaCache';

const settled = () => new Promise((resolve) => setImmediate(resolve));

/** A cache whose copies arrive when the test says so. `there` are on the device from the start. */
function cache(...there: string[]) {
  const fetches: { reference: string; url: string; arrive: (copy?: string) => Promise<unknown> }[] = [];
  const media = createMediaCache({
    find: (_, reference) => (there.includes(reference) ? `file:${reference}` : undefined),
    fetch: (_, reference, url) =>
      new Promise((resolve, reject) => {
        const arrive = (copy?: string) => {
          if (copy) resolve(copy);
          else reject(new Error('There is no connection'));
          return settled();
        };
        fetches.push({ reference, url, arrive });
      }),
  });
  return { media, fetches, asked: () => fetches.map(({ reference }) => reference) };
}

const urls = (...references: string[]) =>
  Object.fromEntries(references.map((name) => [name, `https://${name}`]));

test('two copies are fetched at a time, those on the screen first', async () => {
  const { media, fetches, asked } = cache();
  media.set('anna', urls('a', 'b', 'c', 'd'), ['a', 'b', 'c']);
  expect(asked()).toEqual(['a', 'b']);
  const release = media.watch('d');
  media.watch('d')();
  await fetches[0]?.arrive('file:a');
  expect([media.get('a'), media.get('b'), asked()]).toEqual(['file:a', 'https://b', ['a', 'b', 'd']]);
  await fetches[1]?.arrive();
  expect([media.get('b'), asked()]).toEqual(['https://b', ['a', 'b', 'd', 'c']]);

  // The address that the server gives next doesn't take the place of a copy.
  media.set('anna', { ...urls('c', 'd'), a: 'https://new' });
  expect([media.get('a'), media.get('b')]).toEqual(['file:a', '']);
  release();
});

test('what lies on the device shows at once, whatever the server lists and however slow the line is', () => {
  const { media, asked } = cache('old', 'unlisted');
  media.set('anna', urls('a', 'b', 'old'));
  media.watch('old');
  expect([media.get('old'), media.get('unlisted'), asked()]).toEqual([
    'file:old',
    'file:unlisted',
    ['a', 'b'],
  ]);
  media.set(null);
  expect(media.get('old')).toBe('');
});

test('what arrives for somebody else is not shown', async () => {
  const { media, fetches, asked } = cache();
  media.set('anna', urls('a'));
  media.set('boris', urls('a'));
  await fetches[0]?.arrive('file:hers');
  expect([media.get('a'), asked()]).toEqual(['https://a', ['a', 'a']]);
  media.set(null);
  await fetches[1]?.arrive('file:his');
  expect([media.get('a'), asked().length]).toEqual(['', 2]);
});

test('a copy is asked for again when its address has changed meanwhile', async () => {
  const { media, fetches } = cache();
  media.set('anna', { a: 'https://old' });
  media.set('anna', urls('a'), []);
  await fetches[0]?.arrive();
  expect(fetches.map(({ url }) => url)).toEqual(['https://old', 'https://a']);
});

test('a file that is opened joins the fetch that has begun', async () => {
  const { media, fetches } = cache();
  media.set('anna', urls('a'));
  const opened = media.bring('a');
  await fetches[0]?.arrive('file:a');
  expect([await opened, fetches.length]).toEqual(['file:a', 1]);
});
