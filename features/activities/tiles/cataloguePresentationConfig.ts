import type { IconName } from '@/ui/icons/Icon';

type ById<Value> = Readonly<Record<string, Value>>;

type CataloguePresentation = Readonly<{
  /** The categories whose sections come first; the others follow as the catalogue lists them. */
  sectionIds: readonly string[];
  /** The collections that come first in the section of the category with `daily` set. */
  dailyLeadingIds: readonly string[];
  /** The categories that are drawn as text tiles, with the colour for tiles that get none from `textPalettes`. */
  textCategories: ById<string>;
  textPalettes: ById<readonly string[]>;
  artworkPalettes: ById<readonly string[]>;
  /** By collection: the scene to draw in place of the one that its cover names. */
  artworkScenes: ById<string>;
  /** The categories whose text tiles show a face in place of an icon. */
  faceCategories: readonly string[];
  /** By collection: the icon to show in place of the one that its cover names. */
  textIcons: ById<IconName>;
  /** By category: the width of its text tiles, if it isn't 130. */
  textWidths: ById<number>;
  artworkWidth: number;
  dateWidth: number;
  gameWidth: number;
  gameRowGap: number;
  /** The colour behind the icon of a game that has no colour of its own. */
  gameSurface: string;
  gameInk: string;
  /** By category: the title to show in place of its own. */
  sectionTitles: ById<string>;
  /** By category: other categories that are shown at the end of its section, and have no section of their own. */
  mergedCategoryIds: ById<readonly string[]>;
}>;

export const cataloguePresentationConfig: CataloguePresentation = {
  sectionIds: ['attention', 'flirting', 'discover', 'dates', 'hot', 'fun'],
  dailyLeadingIds: ['daily-mood', 'check-in-day', 'check-in-stories'],
  textCategories: { attention: '#FFCBA6', fun: '#FFE7AF', discover: '#C0DCC8', rules: '#BED2F0' },
  textPalettes: {
    attention: ['#FFCBA6', '#F7D88B', '#EDBDD2', '#B6DCC3', '#CDBDEB', '#EFB88D'],
    fun: ['#FFE7AF', '#F8D28A', '#FFD0BD', '#EDCCE9', '#BFE3CF', '#D8C9F5'],
    discover: ['#C0DCC8', '#D7E3AA', '#B6DAD6', '#BBD5EA', '#D0DDB9'],
    rules: ['#BED2F0', '#C4C8EE', '#D6C8F0', '#B7DDE4'],
  },
  artworkPalettes: {
    flirting: ['#D5958E', '#DCA398', '#D3938B', '#E2ADA0'],
    hot: ['#652D40', '#823A4D', '#512936', '#75434A', '#592C40', '#8A4A55'],
  },
  artworkScenes: { 'hot-play': 'after-hours', 'hot-stories': 'edge-play' },
  faceCategories: ['fun'],
  textIcons: { 'check-in-day': 'sunset' },
  textWidths: { discover: 150, rules: 155 },
  artworkWidth: 158,
  dateWidth: 220,
  gameWidth: 147,
  gameRowGap: 12,
  gameSurface: '#D5DADD',
  gameInk: '#34404A',
  sectionTitles: { attention: 'Твой вайб', discover: 'Узнать друг друга лучше' },
  mergedCategoryIds: { discover: ['rules'] },
};
