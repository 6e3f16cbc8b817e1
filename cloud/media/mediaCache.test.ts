import { createMediaCache } from './mediaCache';

const settled = () => new Promise((resolve) => setImmediate(resolve));

/** A cache whose copies arrive when the test says so. */
function cache() {
  const fetches: {
    owner: string;
    reference: string;
    url?: string;
    arrive: (copy?: string) => Promise<unknown>;
  }[] = [];
  const released: string[] = [];
  const media = createMediaCache(
    (owner, reference, url) =>
      new Promise((resolve, reject) => {
        const arrive = (copy?: string) => {
          if (copy === 'failure') reject(new Error(copy));
          else resolve(copy);
          return settled();
        };
        fetches.push({ owner, reference, url, arrive });
      }),
    (address) => released.push(address),
  );
  return { media, released, fetches, asked: () => fetches.map(({ reference }) => reference) };
}

const urls = (...references: string[]) =>
  Object.fromEntries(references.map((name) => [name, `https://${name}`]));

test('two copies are fetched at a time, those on the screen first', async () => {
  const { media, fetches, asked } = cache();
  media.set('anna', urls('a', 'b', 'c', 'd'), [], ['a', 'b', 'c']);
  expect(asked()).toEqual(['a', 'b']);
  const release = media.watch('d');
  media.watch('d')();
  await fetches[0]?.arrive('file:a');
  expect([media.get('a'), media.get('b'), asked()]).toEqual(['file:a', 'https://b', ['a', 'b', 'd']]);
  await fetches[1]?.arrive('failure');
  expect([media.get('b'), asked()]).toEqual(['https://b', ['a', 'b', 'd', 'c']]);

  // The address that the server gives next doesn't take the place of a copy.
  media.set('anna', { ...urls('c', 'd'), a: 'https://new' });
  expect([media.get('a'), media.get('b')]).toEqual(['file:a', '']);
  release();
});

test('what arrives for somebody else, or for something that is gone, is given back', async () => {
  const { media, released, fetches, asked } = cache();
  media.set('anna', urls('a', 'b'));
  media.set('anna', urls('a'));
  await fetches[1]?.arrive('blob:b');
  media.set('boris', urls('a'));
  await fetches[0]?.arrive('blob:a');
  expect(released.filter((address) => address.startsWith('blob:'))).toEqual(['blob:b', 'blob:a']);
  expect([media.get('a'), asked()]).toEqual(['https://a', ['a', 'b', 'a']]);
  media.set(null);
  await fetches[2]?.arrive('blob:boris');
  expect([media.get('a'), asked().length]).toEqual(['', 3]);
});

test('a copy is asked for again when its address has changed meanwhile', async () => {
  const { media, fetches } = cache();
  media.set('anna', { a: '' });
  media.set('anna', urls('a'), [], []);
  await fetches[0]?.arrive();
  expect(fetches.map(({ url }) => url)).toEqual([undefined, 'https://a']);
});

test('looking up finds a copy without downloading anything', async () => {
  const { media, fetches } = cache();
  let changes = 0;
  media.subscribe(() => {
    changes += 1;
  });
  media.set('anna', {}, ['a', 'b']);
  const found = media.resolve('a');
  expect(fetches.map(({ url }) => url)).toEqual([undefined]);
  await fetches[0]?.arrive('file:a');
  expect([await found, media.get('a'), changes]).toEqual(['file:a', 'file:a', 1]);
  expect(await media.resolve('unknown')).toBeUndefined();

  const late = media.resolve('b');
  media.set(null);
  await fetches[1]?.arrive('file:b');
  expect(await late).toBeUndefined();
});
