import { encodeMediaAnswer } from '@/domain/activities/answers';
import { memoryFiles } from '@/platform/testing/memoryFiles';
import { memoryStorage } from '@/platform/testing/memoryStorage';
import type { StoreAction } from '@/store/actions';
import type { CloudCall } from '@/store/functionContract';
import { mediaData } from './localMedia';
import { createUploads } from './uploads';

const photo = 'file:///app/documents/brenta-photos/a.jpg';
const voice = 'file:///app/cache/voice.m4a';
const database = 'file:///app/documents/SQLite/storage';

type Reply = { status: number; body: string };

/** What has arrived stands in `sent`. The storage answers what `answers` holds next, and takes everything after that. */
function device(knowsUploads = true) {
  const sent: string[] = [];
  const asked: string[] = [];
  const answers: (Reply | Error)[] = [];
  const call = (async (operation: string, { base64 = '' }: { base64?: string }) => {
    asked.push(operation);
    if (operation === 'media_upload') {
      if (!knowsUploads) throw new Error('INVALID_OPERATION');
      return {
        uri: `brenta-file:remote/${asked.length}`,
        address: `https://place/${asked.length}`,
        headers: {},
      };
    }
    if (base64 === 'YmFk') throw new Error('TOO_LARGE');
    sent.push(base64);
    return { uri: `brenta-file:remote/${base64}-${sent.length}` };
  }) as unknown as CloudCall;
  const files = memoryFiles({
    [photo]: { base64: 'photo', mimeType: 'image/jpeg' },
    [voice]: { base64: 'voice', mimeType: 'audio/mp4' },
    [database]: { base64: 'secrets', mimeType: '' },
    'file:///elsewhere/a.jpg': { base64: 'foreign', mimeType: '' },
  });
  const places: string[] = [];
  const send: typeof files.send = async (address, to) => {
    places.push(to.address);
    const answer = answers.shift() ?? { status: 200, body: '{"Key":"media/a"}' };
    if (answer instanceof Error) throw answer;
    if (answer.status === 200) sent.push((await files.read(address)).base64);
    return answer;
  };
  const arrived: string[] = [];
  const uploads = createUploads({
    call,
    files: { ...files, send },
    storage: memoryStorage(),
    sent: async (...file) => void arrived.push(file.join(' ')),
  });
  return { sent, asked, answers, places, arrived, ...uploads };
}

const message = (fields: object): StoreAction => ({
  type: 'MESSAGE',
  message: { id: 'm', from: 'me', text: '', time: '', ...fields },
});

test('everything local in an action is uploaded once, and all else stays as it is', async () => {
  const { sent, uploadActionMedia } = device();
  const answer = (uri: string) =>
    encodeMediaAnswer({ kind: 'photo', uri, mimeType: 'image/jpeg', caption: 'Мы' });
  const rest = {
    text: 'activity-media: это просто слова',
    title: 'activity-media: и это тоже',
    file: { uri: 'https://example.com/a.jpg', name: photo },
    sharedNote: { sourceId: 'note', uri: photo },
    number: 1,
    nothing: null,
  };
  const action = message({
    ...rest,
    imageUri: photo,
    voice: { uri: voice },
    list: [{ uri: photo }],
    answer: answer(photo),
  });
  const uploaded = await uploadActionMedia(action, 'anna');
  const [reference = ''] = /brenta-file:remote\/\d/.exec(JSON.stringify(uploaded)) ?? [];
  expect([...sent].sort()).toEqual(['photo', 'voice']);
  expect(uploaded).toMatchObject(
    message({ ...rest, imageUri: reference, list: [{ uri: reference }], answer: answer(reference) }),
  );

  expect(await uploadActionMedia(message({ imageUri: photo }), 'anna')).toEqual(
    message({ imageUri: reference }),
  );
  expect(sent).toHaveLength(2);
  expect(await uploadActionMedia(uploaded, 'anna')).toBe(uploaded);
  await uploadActionMedia(action, 'boris');
  expect(sent).toHaveLength(4);
});

test('a picture in its own address is recorded only when that is short', async () => {
  const { sent, uploadProfilePhoto } = device();
  for (const base64 of ['AAAA', 'A'.repeat(1600)]) {
    for (let i = 0; i < 2; i += 1) await uploadProfilePhoto(`data:image/png;base64,${base64}`, 'anna');
  }
  expect(sent.map(({ length }) => length)).toEqual([4, 1600, 1600]);
  expect(await uploadProfilePhoto('https://example.com/a.png', 'anna')).toBe('https://example.com/a.png');
});

test.each([
  ['a lost file', 'file:///app/cache/lost.jpg', 'LOCAL_MEDIA_MISSING'],
  ['a file of somebody else', 'file:///elsewhere/a.jpg', 'LOCAL_MEDIA_MISSING'],
  ["the application's database", database, 'LOCAL_MEDIA_MISSING'],
  ['a way out of the cache', 'file:///app/cache/%2e%2e/documents/SQLite/storage', 'LOCAL_MEDIA_MISSING'],
  ['a broken data address', 'data:image/png;base64,?', 'INVALID_MEDIA'],
  ['a refused upload', 'data:image/png;base64,YmFk', 'TOO_LARGE'],
])('%s keeps the action from being sent', async (_what, uri, code) => {
  const { uploadActionMedia } = device();
  const action = message({ imageUri: photo, file: { uri } });
  await expect(uploadActionMedia(action, 'anna')).rejects.toThrow(code);
});

test('a file is found again after the application was installed anew', async () => {
  const { uploadProfilePhoto } = device();
  const before = 'file:///var/old/Documents/brenta-photos/a.jpg';
  expect(await uploadProfilePhoto(before, 'anna')).toMatch('remote/');
});

describe('a file on its way', () => {
  const refused = (status: number, body = '{}') => ({ status, body });

  test('goes to the same place again after the network has lost it', async () => {
    const { answers, asked, places, arrived, uploadProfilePhoto } = device();
    answers.push(new Error('broken off'), refused(502));
    for (let i = 0; i < 2; i += 1) {
      await expect(uploadProfilePhoto(photo, 'anna')).rejects.toThrow('NETWORK_UNAVAILABLE');
    }
    expect(await uploadProfilePhoto(photo, 'anna')).toBe('brenta-file:remote/1');
    expect([asked, new Set(places).size]).toEqual([['media_upload'], 1]);
    expect(arrived).toEqual([`anna brenta-file:remote/1 ${photo}`]);
  });

  test('gets another place when the first one holds no longer', async () => {
    const { answers, asked, uploadProfilePhoto } = device();
    answers.push(new Error('broken off'), refused(400, '{"statusCode":"400","error":"InvalidJWT"}'));
    await expect(uploadProfilePhoto(photo, 'anna')).rejects.toThrow('NETWORK_UNAVAILABLE');
    expect(await uploadProfilePhoto(photo, 'anna')).toBe('brenta-file:remote/2');
    expect(asked).toHaveLength(2);
  });

  test.each([
    [refused(413), 'TOO_LARGE'],
    [refused(400, '{"statusCode":"413","error":"Payload too large"}'), 'TOO_LARGE'],
    [refused(403), 'REQUEST_FAILED'],
    [refused(402, '{"message":"overdue_payment"}'), 'NETWORK_UNAVAILABLE'],
  ])('%j comes to %s', async (answer, code) => {
    const { answers, uploadProfilePhoto } = device();
    answers.push(answer);
    await expect(uploadProfilePhoto(photo, 'anna')).rejects.toThrow(code);
  });

  test('goes through the function of a server that knows no other way', async () => {
    const { sent, uploadProfilePhoto } = device(false);
    expect(await uploadProfilePhoto(photo, 'anna')).toBe('brenta-file:remote/photo-1');
    expect(sent).toEqual(['photo']);
  });
});

test.each([
  ['data:image/png;base64,AA\nAA', { mimeType: 'image/png', base64: 'AAAA' }],
  ['DATA:audio/mp4;codecs=opus;BASE64,AA==', { mimeType: 'audio/mp4;codecs=opus', base64: 'AA==' }],
  ['data:;base64,AAAA', { mimeType: 'application/octet-stream', base64: 'AAAA' }],
  ['data:image/png;base64,', undefined],
  ['data:image/png;base64,A===', undefined],
  ['data:image/png,AAAA', undefined],
  ['data:image\n/png;base64,AAAA', undefined],
  ['data:image;base64,AAAA', undefined],
])('%j holds %j', (address, content) => {
  if (content) expect(mediaData(address)).toEqual(content);
  else expect(() => mediaData(address)).toThrow('INVALID_MEDIA');
});
