/*
 * Lays out the drawings and tiles of activity collections side by side. Most exhibits filter the
 * live catalogue, so a change there shows here as well, while a few made-up collections add the
 * cases with little data. The background colours come from `collectionSurface`, with fixed ones
 * for drawings that have none.
 */
import { StyleSheet, View } from 'react-native';
import { catalogueCollections } from '@/domain/catalogue/liveCatalogue';
import { Exhibit, Showcase } from '@/e2e/gallery/Showcase';
import { ActivityCollectionArtwork } from '@/features/activities/tiles/ActivityCollectionArtwork';
import { ActivityDateTile } from '@/features/activities/tiles/ActivityDateTile';
import { ActivityGameTile } from '@/features/activities/tiles/ActivityGameTile';
import { ActivityTextTile } from '@/features/activities/tiles/ActivityTextTile';
import { scenes } from '@/features/activities/tiles/drawings/collectionScene';
import { collectionSurface } from '@/features/activities/tiles/surfaces';

/**
 * Keeps the order of the catalogue, whatever the order of the ids. An id that matches no category
 * adds nothing and raises no error.
 */
const inCategories = (...ids: string[]) =>
  catalogueCollections.filter(({ categoryId }) => ids.includes(categoryId));

/**
 * Only dates with a photo come from the catalogue. The two added by hand have no cover at all, so
 * the tile has just an id and a title to go by; the one called `new` is also shown as adult below.
 */
const dates = [
  ...inCategories('dates').filter(({ cover }) => cover.photo),
  { id: 'collection-22', title: 'Сюрпризы' },
  { id: 'new', title: 'Без рисунка' },
];

/**
 * The adult mark is derived from the title: "18+" in the second one sets it, and the other two
 * stay without. The last game has no cover.
 */
const games = [
  { id: 'alias', title: 'Объясни слово', cover: { icon: 'message-circle' } },
  { id: 'truth-or-dare', title: 'Правда или действие 18+', cover: { icon: 'zap' } },
  { id: 'new', title: 'Без описания' },
];

const stay = () => {};

/** Every drawing in the size and on the colour that it has in the catalogue. */
export default function Tiles() {
  // Ids serve as keys, so they have to be unique within an exhibit. The text tiles number their
  // variants across both categories together: if the first had four collections, the second would
  // go on from 4. The last exhibit goes through `scenes` itself and passes no collection id, so it
  // also shows a drawing that no collection uses.
  return (
    <Showcase>
      <Exhibit name="scenes on cards" row>
        {inCategories('flirting', 'hot').map(({ id, cover, adult }) => (
          <View key={id} style={[styles.card, { backgroundColor: collectionSurface(id) }]}>
            <ActivityCollectionArtwork collectionId={id} cover={cover} adult={adult} />
          </View>
        ))}
      </Exhibit>
      <Exhibit name="scenes in rows" row>
        {catalogueCollections
          .filter(({ cover }) => !cover.photo)
          .map(({ id, cover, adult }) => (
            <View key={id} style={[styles.row, { backgroundColor: collectionSurface(id) ?? '#753348' }]}>
              <ActivityCollectionArtwork collectionId={id} cover={cover} adult={adult} />
            </View>
          ))}
      </Exhibit>
      <Exhibit name="ActivityDateTile" row>
        {dates.map((date) => (
          <ActivityDateTile
            key={date.id}
            collection={date}
            adult={date.id === 'new'}
            onOpen={stay}
            style={styles.date}
          />
        ))}
      </Exhibit>
      <Exhibit name="ActivityTextTile" row>
        {inCategories('fun', 'attention').map((collection, index) => (
          <ActivityTextTile
            key={collection.id}
            collection={collection}
            tone={collectionSurface(collection.id)}
            decoration={collection.categoryId === 'fun' ? 'face' : 'quiet'}
            variant={index}
            onOpen={stay}
            style={styles.text}
          />
        ))}
        <ActivityTextTile
          collection={{ id: 'new', title: 'Только для нас' }}
          adult
          onOpen={stay}
          style={styles.text}
        />
      </Exhibit>
      <Exhibit name="ActivityGameTile" row>
        {games.map((game) => (
          <ActivityGameTile
            key={game.id}
            collection={game}
            adult={game.title.includes('18+')}
            onOpen={stay}
            style={styles.game}
          />
        ))}
      </Exhibit>
      <Exhibit name="all scenes" row>
        {Object.keys(scenes).map((art) => (
          <View key={art} style={styles.card}>
            <ActivityCollectionArtwork cover={{ art }} />
          </View>
        ))}
      </Exhibit>
    </Showcase>
  );
}

/**
 * `card` has a colour because the exhibit of all scenes sets no other. `row` has none: its exhibit
 * gives a fallback in place.
 */
const styles = StyleSheet.create({
  card: { width: 158, height: 120, borderRadius: 20, backgroundColor: '#A95E85' },
  row: { width: 80, height: 88, borderRadius: 16 },
  date: { width: 220 },
  text: { width: 130 },
  game: { width: 154 },
});
