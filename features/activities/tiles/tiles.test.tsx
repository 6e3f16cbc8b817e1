/*
 * Checks the tiles from the pure helpers up to mounted components: how a title is broken, which
 * colour a collection gets, whether each named drawing exists, and what a tile shows, announces
 * and does when pressed. The colour and drawing tests read the live catalogue, so a change of its
 * content can fail them.
 */
import { fireEvent, screen } from '@testing-library/react-native';
import { catalogueCollections } from '@/domain/catalogue/liveCatalogue';
import { mountScreen } from '@/host/testing/mountScreen';
import { Photo } from '@/ui/kit/Photo';
import { ActivityCollectionArtwork } from './ActivityCollectionArtwork';
import { ActivityDateTile } from './ActivityDateTile';
import { ActivityGameTile } from './ActivityGameTile';
import { ActivityTextTile } from './ActivityTextTile';
import { scenes } from './drawings/collectionScene';
import { dateCovers } from './drawings/dateCovers';
import { collectionSurface } from './surfaces';
import { activityTileTitle } from './tileTitles';

// In the third case both spaces are 2 away from the middle (4 and 8 around 6), and the earlier one
// wins. In the fourth the emoji counts as three UTF-16 units, which puts the middle at 6 and makes
// the space at 9 nearer than the one at 2.
test.each([
  ['Романтика', 'Романтика'],
  [' Узнать  друг\nдруга лучше', 'Узнать друг\nдруга лучше'],
  ['Куда ещё хуже', 'Куда\nещё хуже'],
  ['За гранью 🌶️', 'За гранью\n🌶️'],
  [' ', ''],
])('%j stands on a tile as %j', (title, lines) => {
  expect(activityTileTitle(title)).toBe(lines);
});

test('a collection takes the colour of its place in its own category', () => {
  const surfaces = ['hot-stories', 'collection-30', 'dates-new', 'gone'].map(collectionSurface);
  // The result is undefined both for an unknown id and for a category without a palette.
  expect(surfaces).toEqual(['#8A4A55', '#BED2F0', undefined, undefined]);
});

test('every scene that a cover names is drawn, and every drawing mounts', async () => {
  // `note` is exempt because it has no entry in `scenes`; it is mounted by name below.
  const undrawn = catalogueCollections.filter(({ cover: { art } }) => art && art !== 'note' && !scenes[art]);
  expect(undrawn).toEqual([]);
  await mountScreen(
    <>
      {[...Object.keys(scenes), 'note'].map((art, variant) => (
        <ActivityCollectionArtwork key={art} cover={{ art, variant }} />
      ))}
      {[...Object.keys(dateCovers), 'new'].map((id) => (
        <ActivityDateTile key={id} collection={{ id, title: id }} onOpen={jest.fn()} />
      ))}
    </>,
  );
  // Exactly one photo may appear among everything mounted, so another tile that showed a photo
  // would fail here.
  expect(screen.UNSAFE_getAllByType(Photo).map(({ props }) => props.imageKey)).toEqual(['nature']);
});

test('a tile says "18+" once, reads on its colour and opens', async () => {
  const onOpen = jest.fn();
  await mountScreen(
    <>
      <ActivityTextTile
        collection={{ id: 'a', title: 'Светлая' }}
        tone="#FFCBA6"
        decoration="face"
        onOpen={onOpen}
      />
      <ActivityTextTile collection={{ id: 'b', title: 'Тёмная' }} adult onOpen={onOpen} />
      <ActivityGameTile collection={{ id: 'truth-or-dare', title: 'Вызов · 18+' }} adult onOpen={onOpen} />
      <ActivityGameTile collection={{ id: 'c', title: 'Карты' }} adult onOpen={onOpen} />
      <ActivityDateTile collection={{ id: 'd', title: 'Табу' }} adult onOpen={onOpen} />
    </>,
  );
  expect(screen.getByText('Светлая')).toHaveStyle({ color: '#35272E' });
  expect(screen.getByText('Тёмная')).toHaveStyle({ color: '#FFF3E5' });
  expect(screen.getByText('Вызов')).toBeOnTheScreen();
  // The date tile is announced without the mark although it is `adult`, and the title that already
  // contains «18+» does not get it twice.
  for (const name of ['Светлая', 'Тёмная · 18+', 'Вызов · 18+', 'Карты · 18+', 'Табу']) {
    fireEvent.press(screen.getByRole('button', { name }));
  }
  expect(onOpen).toHaveBeenCalledTimes(5);
});
