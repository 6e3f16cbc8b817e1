/*
 * Renders `LinkPreviews` with a mocked page loader and fake timers, so that each test decides what
 * a page answers and when the debounce runs out. The cache between the two is the real one and is
 * shared by the whole module, so an answer from one test can still be remembered in the next. For
 * that reason a new test needs addresses that no other test uses.
 */
import { act, render, screen } from '@testing-library/react-native';
import { Image } from 'react-native';
import { setCloudMedia } from '@/cloud/media/deviceMedia';
import type { LinkPreview } from '@/domain/base/common';
import { loadPagePreview } from '@/platform/outside/pagePreview';
import { LinkPreviews } from './LinkPreviews';

jest.mock('@/platform/outside/pagePreview');
jest.useFakeTimers();

/**
 * Previews are matched by comparing strings, so `url` has to be written as the normalised link,
 * with its closing slash.
 */
const ready = (url: string, title = 'Домик'): LinkPreview => ({ url, title, preview: 'ready' });
/**
 * The async variant also lets promises settle between timers, which the request needs after its
 * timer has fired.
 */
const wait = (time: number) => act(() => jest.advanceTimersByTimeAsync(time));
const load = jest.mocked(loadPagePreview);
beforeEach(() => load.mockReset().mockImplementation(async (url) => ready(url)));

// At 349 ms the first address is 1 ms short of the 350 it needs. The new text clears that timer
// and starts a full wait, so the unfinished address never reaches `load`.
test('a link that is being typed is fetched once it stands still', async () => {
  render(<LinkPreviews text="www.typed.or" />);
  await wait(349);
  screen.rerender(<LinkPreviews text="www.typed.org" />);
  expect(screen.getByText('Загружаем превью…')).toBeOnTheScreen();
  await wait(350);
  expect(screen.getByRole('link', { name: 'Открыть ссылку: Домик' })).toBeOnTheScreen();
  expect(load.mock.calls.map(([url]) => url)).toEqual(['https://www.typed.org/']);
});

test('a picture that a page carried inside itself shows from the cloud, where it is kept', async () => {
  const imageUri = 'brenta-file:remote/page.png';
  setCloudMedia('anna', { [imageUri]: 'https://cloud.example/page.png' }, []);
  render(<LinkPreviews text="www.a.org" initial={[{ ...ready('https://www.a.org/'), imageUri }]} />);
  // No 350 ms are needed here: a stored preview that is ready and has a picture is shown without a
  // request.
  await wait(0);
  expect(screen.UNSAFE_getByType(Image).props.source.uri).toMatch(/^(?:https|file):.*page\.png$/);
});

// Of the four links, one is excluded and the other three fill the limit of 3. One of these equals
// its stored preview and one fails, which leaves a single preview to hand on.
test('only what is ready and new is handed on, and only once', async () => {
  const [shown, same, gone, fresh] = ['https://a.org/', 'https://b.org/', 'https://c.org/', 'https://d.org/'];
  load.mockImplementation((url) =>
    url === gone ? Promise.reject(new Error('offline')) : Promise.resolve(ready(url)),
  );
  const onPreview = jest.fn();
  const cards = (...initial: LinkPreview[]) => (
    <LinkPreviews
      text={[shown, same, gone, fresh].join(' ')}
      exclude={[shown]}
      initial={initial}
      onPreview={onPreview}
    />
  );
  render(cards(ready(same)));
  await wait(350);
  // First the stored preview catches up with the fetched one, then it changes its title. The
  // second step makes them differ again, yet the link has been handed on already and stays silent.
  screen.rerender(cards(ready(same), ready(fresh)));
  screen.rerender(cards(ready(same), ready(fresh, 'Как видит партнёр')));
  await wait(350);
  expect(screen.getAllByTestId('link-preview')).toHaveLength(3);
  expect(onPreview.mock.calls).toEqual([[ready(fresh)]]);
});
