import { useCallback, useMemo, useState } from 'react';
import type { CardLayout } from '@/ui/activity/activityContexts';
import { cardRoom } from './cardRoom';

type Options = {
  windowHeight: number;
  insets: { top: number; bottom: number };
  full: boolean;
  stable: boolean;
  askedBand?: number;
};

export type SheetCards = {
  /** What the sheet tells the cards by the context `ActivityCardLayout`. */
  layout: CardLayout;
  /** Whether a long article shows. It scrolls under the header and the band, while cards lie between them. */
  articleOpen: boolean;
  /** The cards have to fit the screen: they are centred and don't scroll. */
  fitting: boolean;
  /** The band below the cards keeps its place and its height. */
  steady: boolean;
  responseBand: number;
  setPanelHeight: (height: number) => void;
  setContentHeight: (height: number) => void;
};

/** Works out how much room the activity cards in a sheet get, from the sheet's size and from what the cards report. */
export function useSheetCards({ windowHeight, insets, full, stable, askedBand }: Options): SheetCards {
  const [panelHeight, setPanelHeight] = useState(windowHeight);
  const [contentHeight, setContentHeight] = useState(Math.max(230, windowHeight - 300));
  const [fits, setFits] = useState<ReadonlyMap<string, boolean>>(new Map());
  const [articles, setArticles] = useState<ReadonlySet<string>>(new Set());
  const articleOpen = articles.size > 0;

  const setFit = useCallback((key: string, fit: boolean | null) => {
    setFits((before) => {
      if ((before.get(key) ?? null) === fit) return before;
      const after = new Map(before);
      if (fit === null) after.delete(key);
      else after.set(key, fit);
      return after;
    });
  }, []);
  const setArticle = useCallback((key: string, open: boolean) => {
    setArticles((before) => {
      if (before.has(key) === open) return before;
      const after = new Set(before);
      if (open) after.add(key);
      else after.delete(key);
      return after;
    });
  }, []);

  const room = { windowHeight, insets, panelHeight, contentHeight, full, stable, articleOpen, askedBand };
  const { band, height, responseHeight, answerHeight } = cardRoom(room);
  const layout = useMemo<CardLayout>(
    () => ({ height, responseBandHeight: askedBand, responseHeight, answerHeight, setFit, setArticle }),
    [height, askedBand, responseHeight, answerHeight, setFit, setArticle],
  );
  const fitting = [...fits.values()].includes(true);
  // A card that needn't fit the screen may have more content below it. The controls at the bottom of the sheet would
  // cover that if they kept their place (`steady`).
  const overflows = fits.size > 0 && !fitting;
  return {
    layout,
    articleOpen,
    fitting: !articleOpen && fitting,
    steady: !articleOpen && stable && !overflows,
    responseBand: band,
    setPanelHeight,
    setContentHeight,
  };
}
