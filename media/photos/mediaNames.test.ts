import { activityMediaName, editorImageSource, mediaSource, photoMime } from './mediaNames';

test.each([
  ['data:image/avif;base64,AAAA', 'image/avif'],
  ['file:///a/b.PNG?x=1', 'image/png'],
  ['file:///a/b.JPG', 'image/jpeg'],
  ['file:///a/b.png.bin', 'image/webp'],
])('the type of %s is %s', (address, type) => {
  expect(photoMime(address, 'image/webp')).toBe(type);
});

test('a picture that this device does not have is never shown by a made-up address', async () => {
  const resolve = jest.fn((address: string) => (address === 'media:known' ? 'file:///a.png' : address));
  expect(mediaSource('', resolve)).toBeUndefined();
  expect(resolve).not.toHaveBeenCalled();
  expect(() => mediaSource('brenta-file:1', resolve)).toThrow('Media unavailable');
  expect(() => mediaSource('media:unknown', () => '')).toThrow('Media unavailable');

  const localize = async (address: string) => `data:${address}`;
  expect(await editorImageSource('media:known', resolve, localize)).toBe('data:file:///a.png');
  expect(await editorImageSource('blob:a', resolve, localize)).toBe('data:blob:a');
  expect(await editorImageSource('https://a/b.png', resolve, localize)).toBe('https://a/b.png');
  await expect(editorImageSource('brenta-file:1', resolve, localize)).rejects.toThrow('Media unavailable');
});

test.each([
  ['photo', 'IMAGE/HEIC; x=1', 'heic'],
  ['photo', 'image/tiff', 'jpg'],
  ['voice', 'audio/webm;codecs=opus', 'webm'],
  ['voice', 'audio/mp4', 'm4a'],
])('an answer by %s of the type %s is a file .%s', (kind, type, extension) => {
  expect(activityMediaName(kind, type)).toBe(`Ответ.${extension}`);
});
