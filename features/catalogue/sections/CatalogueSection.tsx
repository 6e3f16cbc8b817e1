/*
 * Draws one section of the catalogue in one of three layouts. The text of positions is turned back
 * into entries, and the layout chosen for the category gets them in that order. Tile sizes follow
 * the font scale of the device, while tones and variants come from an entry's fixed position, so a
 * new order moves tiles without restyling them. Taps go back to the caller through `ways`.
 */
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { myNuancesGameId, myNuancesTitle } from '@/domain/questionnaire/questionnaire';
import { ActivityDateTile } from '@/features/activities/tiles/ActivityDateTile';
import { ActivityTextTile } from '@/features/activities/tiles/ActivityTextTile';
import { cataloguePresentationConfig } from '@/features/activities/tiles/cataloguePresentationConfig';
import { ActivityCatalogueHeading } from '@/features/catalogue/collections/ActivityCatalogueHeading';
import { ActivityCollectionCard } from '@/features/catalogue/collections/ActivityCollectionCard';
import { ActivityCollectionRail } from '@/features/catalogue/collections/ActivityCollectionRail';
import {
  ALL_LINK_FROM,
  brickRows,
  dailyRows,
  fitTitles,
  TILE_GAP,
  tileScale,
} from '@/features/catalogue/collections/tileLayouts';
import { MyNuancesCard } from '@/features/catalogue/questionnaire/MyNuancesCard';
import { artworkSurface, type Section, type SectionEntry, textTone } from './catalogueSections';

/**
 * Where a tap can lead. `onCategory` belongs to the heading of the two rails, and the daily grid
 * doesn't use it. `onQuestionnaire` and `onDailyCollection` serve only the questionnaire card.
 */
export type SectionWays = {
  onCollection: (id: string) => void;
  onCategory: (id: string) => void;
  onQuestionnaire: () => void;
  onDailyCollection: () => void;
};

type Props = {
  section: Section;
  /**
   * The positions of the entries that show, in their order and joined by commas. Unlike a new list, a text that
   * hasn't changed doesn't make React draw the cards again.
   */
  order: string;
  /** The margin of the page. */
  gutter: number;
  ways: SectionWays;
};

type FormProps = Omit<Props, 'order'> & { entries: SectionEntry[] };

/** A category on the tab «Активности»: as a grid, or as tiles that scroll sideways in one or two rows. */
export function CatalogueSection({ section, order, gutter, ways }: Props) {
  // An empty text must stop here: splitting it gives one empty string, `Number('')` is 0, and the
  // first entry would show although none should.
  if (!order) return null;
  // For example, '2,0' gives the entries at 2 and 0, in that order. A position that the section
  // doesn't have is dropped.
  const entries = order.split(',').flatMap((position) => section.entries[Number(position)] ?? []);
  // The daily flag is checked first, so it wins even over the id 'discover'.
  const Form = section.category.daily ? DailyGrid : section.id === 'discover' ? BrickRail : TileRail;
  return <Form section={section} entries={entries} gutter={gutter} ways={ways} />;
}

/**
 * Shares of the first daily row in windows narrower than 360. They add up to 3, so the middle tile
 * gains what the last one loses: 300 points would split into 100, 116 and 84, before any minimum
 * widths.
 */
const NARROW_SHARES = [1, 1.16, 0.84];

function DailyGrid({ section, entries, gutter, ways }: FormProps) {
  const { width, fontScale } = useWindowDimensions();
  const scale = tileScale(fontScale);
  const rows = dailyRows(entries, width);
  // Only the first row is measured, against the width between the margins: 360 with a gutter of 16
  // leaves 328. The text size found applies to the tiles of all rows, the minimum widths to the
  // first row alone.
  const { textSize, minWidths } = fitTitles(rows[0] ?? [], width - 2 * gutter, scale);
  return (
    <>
      <ActivityCatalogueHeading title={section.title} topGap={14} />
      <View style={styles.rows}>
        {rows.map((row, line) => (
          <View key={row[0]?.id} style={styles.row}>
            {row.map((entry, place) => (
              <ActivityTextTile
                key={entry.id}
                collection={entry}
                adult={entry.adult}
                tone={textTone(section.id, entry)}
                textSize={textSize}
                onOpen={() => ways.onCollection(entry.id)}
                style={{
                  flex: line === 0 && width < 360 ? NARROW_SHARES[place] : 1,
                  minWidth: line === 0 ? minWidths[place] : undefined,
                  minHeight: (line === 0 ? 92 : 72) * scale,
                }}
              />
            ))}
          </View>
        ))}
      </View>
    </>
  );
}

/**
 * Stands among the entries with just an id and a title. Having no `position` is what tells it
 * apart when the tiles are drawn, so giving it one would turn it into an ordinary text tile.
 */
const questionnaire = { id: myNuancesGameId, title: myNuancesTitle };

/**
 * Each tile's width is also its `flexGrow`, so spare room is shared in proportion: tiles of 100
 * and 150 with 50 to spare become 120 and 180.
 */
function BrickRail({ section, entries, gutter, ways }: FormProps) {
  const scale = tileScale(useWindowDimensions().fontScale);
  // The questionnaire stays first however the entries are ranked, and it counts towards
  // `ALL_LINK_FROM`.
  const items: (SectionEntry | typeof questionnaire)[] = [questionnaire, ...entries];
  return (
    <>
      <ActivityCatalogueHeading
        title={section.title}
        onAll={items.length >= ALL_LINK_FROM ? () => ways.onCategory(section.id) : undefined}
      />
      <ActivityCollectionRail id={section.id} inset={gutter}>
        <View style={[styles.rows, styles.wall]}>
          {brickRows(items, scale).map((row) => (
            <View key={row[0]?.item.id} style={styles.row}>
              {row.map(({ item, width }) =>
                'position' in item ? (
                  <ActivityTextTile
                    key={item.id}
                    collection={item}
                    adult={item.adult}
                    tone={textTone(section.id, item)}
                    variant={item.position}
                    onOpen={() => ways.onCollection(item.id)}
                    style={{ width, flexGrow: width }}
                  />
                ) : (
                  <MyNuancesCard
                    key={item.id}
                    tile
                    onOpen={ways.onQuestionnaire}
                    onCollection={ways.onDailyCollection}
                    style={{ width, flexGrow: width }}
                  />
                ),
              )}
            </View>
          ))}
        </View>
      </ActivityCollectionRail>
    </>
  );
}

const { textCategories, faceCategories, textWidths, dateWidth, artworkWidth } = cataloguePresentationConfig;

function TileRail({ section: { id, title }, entries, gutter, ways }: FormProps) {
  const scale = tileScale(useWindowDimensions().fontScale);
  // If the window has room for all tiles, they grow to fill it.
  const sized = (width: number) => ({ width: width * scale, flexGrow: 1 });
  // Picks the kind of tile. A text category gets text tiles even for entries with a photo;
  // elsewhere a photo makes a date tile, and what remains becomes an artwork card.
  const tileOf = (entry: SectionEntry) => {
    // The props that all three kinds share. The key is passed separately, since React warns about
    // a key inside spread props.
    const tile = { collection: entry, adult: entry.adult, onOpen: () => ways.onCollection(entry.id) };
    if (textCategories[id]) {
      return (
        <ActivityTextTile
          key={entry.id}
          {...tile}
          tone={textTone(id, entry)}
          decoration={faceCategories.includes(id) ? 'face' : 'quiet'}
          variant={entry.position}
          style={sized(textWidths[id] ?? 130)}
        />
      );
    }
    if (entry.cover.photo) return <ActivityDateTile key={entry.id} {...tile} style={sized(dateWidth)} />;
    return (
      <ActivityCollectionCard
        key={entry.id}
        {...tile}
        compact
        surface={artworkSurface(id, entry)}
        style={sized(artworkWidth)}
      />
    );
  };
  return (
    <>
      <ActivityCatalogueHeading
        title={title}
        topGap={id === 'flirting' || id === 'rules' ? 20 : 24}
        onAll={entries.length >= ALL_LINK_FROM ? () => ways.onCategory(id) : undefined}
      />
      <ActivityCollectionRail id={id} inset={gutter}>
        {entries.map(tileOf)}
      </ActivityCollectionRail>
    </>
  );
}

const styles = StyleSheet.create({
  rows: { gap: TILE_GAP },
  row: { flexDirection: 'row', gap: TILE_GAP },
  /** If the window has room for all tiles, the rows grow to fill it. */
  wall: { flexGrow: 1 },
});
