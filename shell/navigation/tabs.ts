export type TabId = 'chat' | 'games' | 'play' | 'space';
/** The tabs that lie beside each other. The dialogue comes in over them. */
export type PageId = Exclude<TabId, 'chat'>;

export const navigationTabs = [
  { id: 'chat', title: 'Диалог' },
  { id: 'games', title: 'Активности' },
  { id: 'play', title: 'Игры' },
  { id: 'space', title: 'Наше' },
] as const satisfies readonly { id: TabId; title: string }[];

export const NAV_HEIGHT = 64;
/** The least distance of the navigation bar from the bottom edge. */
export const NAV_BOTTOM = 20;
