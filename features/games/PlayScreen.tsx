import { type ReactNode, useContext } from 'react';
import { ScrollView, StyleSheet, useWindowDimensions, View } from 'react-native';
import { catalogueSections } from '@/domain/catalogue/liveCatalogue';
import { adultActivityAllowed } from '@/domain/pair/adultContent';
import { ActivityGameTile } from '@/features/activities/tiles/ActivityGameTile';
import { gameCatalogueColors } from '@/host/tabs/gameCatalogue';
import { FirstControlsEnd, useMainListScroll } from '@/host/tabs/mainListScroll';
import type { BrowseSection } from '@/host/tabs/openRequests';
import { useApp } from '@/store/storeContext';
import { GLASS_SCROLL_BOTTOM, SCREEN_TOP, useScreenTop } from '@/ui/glass/glassContexts';
import { gameColumns } from '@/ui/tokens';
import { usePageMargins } from '@/ui/viewport/usePageMargins';
import { type GameTile, gameTiles } from './gameTiles';

type Props = {
  /** Messages to show above the tiles, so that they cover none. */
  notices?: ReactNode;
  onBrowse: (section: BrowseSection, startKey: string) => void;
  onOpenGame: (id: string) => void;
};

const GAP = 12;
const allTiles = gameTiles(catalogueSections);

/** "Игры": a tile for each game for two. */
export function PlayScreen({ notices, onBrowse, onOpenGame }: Props) {
  const { width, fontScale } = useWindowDimensions();
  const adultShown = adultActivityAllowed(useApp().state);
  const tiles = allTiles.filter(({ adult }) => adultShown || !adult);
  const onScroll = useMainListScroll();
  const tellEnd = useContext(FirstControlsEnd);
  const margins = {
    paddingTop: SCREEN_TOP + useScreenTop(),
    ...usePageMargins(),
  };
  const open = ({ kind, collection }: GameTile) =>
    kind === 'guess' ? onOpenGame('guess-game') : onBrowse('games', `game:${collection.id}`);

  return (
    <ScrollView
      showsVerticalScrollIndicator={false}
      scrollEventThrottle={32}
      onScroll={onScroll}
      style={styles.page}
      contentContainerStyle={[styles.grid, margins]}
    >
      {notices}
      {rowsOf(tiles.length, gameColumns(width, fontScale)).map((row, index, rows) => (
        <View
          key={row[0]}
          onLayout={
            index === rows.length - 1
              ? ({ nativeEvent: { layout } }) => tellEnd(layout.y + layout.height)
              : undefined
          }
          style={styles.row}
        >
          {row.map((place) => {
            const tile = tiles[place];
            return (
              <View key={place} style={styles.cell}>
                {tile && (
                  <ActivityGameTile
                    collection={tile.collection}
                    adult={tile.adult}
                    onOpen={() => open(tile)}
                    style={styles.tile}
                  />
                )}
              </View>
            );
          })}
        </View>
      ))}
    </ScrollView>
  );
}

/**
 * The indices of the tiles, row by row. The last row may also have indices without a tile. Their empty cells keep its
 * tiles as wide as the others.
 */
function rowsOf(count: number, columns: number): number[][] {
  return Array.from({ length: Math.ceil(count / columns) }, (_, row) =>
    Array.from({ length: columns }, (_, column) => row * columns + column),
  );
}

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: gameCatalogueColors.background },
  grid: { gap: GAP, paddingBottom: GLASS_SCROLL_BOTTOM },
  row: { flexDirection: 'row', gap: GAP },
  cell: { flex: 1, minWidth: 0 },
  tile: { flexGrow: 1 },
});
