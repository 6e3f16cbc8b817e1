/*
 * Tests the cache that `createPreviewLoader` puts in front of a loader, mostly by counting how
 * often that loader is called. Where time matters, the clock is a variable that the test moves by
 * hand.
 */
import type { LinkPreview } from '@/domain/base/common';
import { createPreviewLoader } from './previewLoader';

const LINK = 'https://www.example.org/';
const ready = async (url: string): Promise<LinkPreview> => ({ url, title: 'Домик', preview: 'ready' });

test.each([
  ['a ready preview', ready, 600_000],
  ['a failure', () => Promise.reject(new Error('offline')), 20_000],
])('%s is shared by all who ask, for its time', async (_, answer, lasts) => {
  let now = 0;
  const load = jest.fn(answer);
  const loader = createPreviewLoader(load, () => now);
  // Both spellings normalise to the same link, so the second caller gets the very object that the
  // first one gets.
  const [one, other] = await Promise.all([loader(LINK), loader(' www.Example.org ')]);
  expect(one).toBe(other);
  // An entry is used while its end lies after the clock. A failure, for instance, is still
  // remembered at 19,999 and requested again at 20,000.
  now = lasts - 1;
  await loader(LINK);
  expect(load).toHaveBeenCalledTimes(1);
  now = lasts;
  await loader(LINK);
  expect(load).toHaveBeenCalledTimes(2);
});

test('the first of 101 links is forgotten', async () => {
  const load = jest.fn(ready);
  const loader = createPreviewLoader(load);
  // Pages 0 to 100 make 101 requests, and the last of them pushes out page 0. Page 1 has to be
  // asked for first: requesting page 0 again would push it out and make 103 calls instead of 102.
  for (let page = 0; page <= 100; page += 1) await loader(`${LINK}${page}`);
  await loader(`${LINK}1`);
  await loader(`${LINK}0`);
  expect(load).toHaveBeenCalledTimes(102);
});

test('one who gives up does not end the request of the others', async () => {
  const loader = createPreviewLoader(ready);
  const controller = new AbortController();
  const asked = [loader(LINK, fetch, controller.signal), loader(LINK)];
  // The abort comes before the shared request has answered, so the first caller gets the fallback,
  // whose title is the host.
  controller.abort();
  expect((await Promise.all(asked)).map(({ title }) => title)).toEqual(['example.org', 'Домик']);
});
