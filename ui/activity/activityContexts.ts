import { createContext, type ReactNode } from 'react';
import type { CardNavigation } from './cardNavigation';

// By these contexts the frame around an activity and the cards deep inside it communicate.

export type ActionRegistration = {
  node: ReactNode;
  order: number;
  fullWidth: boolean;
  /** Its page is mounted, but isn't the current one: the button stays hidden. */
  waits?: boolean;
};

/** Shows buttons in the band at the bottom of the sheet. Null takes those of this id away. */
export type ActionRegistry = { set: (id: string, registration: ActionRegistration | null) => void };

export const ActivityActionContext = createContext<ActionRegistry | null>(null);

/** Asks the server more often for what the partner does, until the returned function is called. */
export const PartnerUpdatesContext = createContext<(() => () => void) | null>(null);

/**
 * Until the returned function is called, every request for the pair's state also asks for the details of this game.
 * With `refreshNow`, such a request is made at once.
 */
export const GameSessionContext = createContext<((gameId: string, refreshNow: boolean) => () => void) | null>(
  null,
);

/** Locks the stack of cards, for example while an answer is being recorded, or unlocks it. */
export const ActivityInteractionLock = createContext<((locked: boolean) => void) | null>(null);

/**
 * A card calls this when somebody begins to drag it or to type in it: the cards around it aren't exchanged for others
 * until the returned function is called.
 */
export const ActivityAtHand = createContext<((by: 'finger' | 'keyboard') => () => void) | null>(null);

/** True while the cards can't be swiped, such as while an answer is being recorded. */
export const ActivityInteractionLocked = createContext(false);

/** `seen` is true once the person has swiped to another card. Until then, the card shows how to do it. */
export const ActivitySwipeHint = createContext<{ seen: boolean; markSeen: () => void } | null>(null);

/** Whether a component is on the current page. Other pages stay mounted, but record nothing and show no notices. */
export const ActivityMediaActive = createContext(true);

/** Sets the title in the header of an activity that has no title of its own. Null removes it. */
export const ActivityHeaderFallback = createContext<((title: string | null) => void) | null>(null);

export const ActivityNavigation = createContext<CardNavigation | null>(null);

export type CardLayout = {
  /** The room for the body of the cards. */
  height: number;
  /** The height of the band under the cards, if the sheet's owner sets it. Else it depends on the screen's height. */
  responseBandHeight?: number;
  /** The height for a response that shares the band with buttons. */
  responseHeight: number;
  /** The height for an answer that has the band to itself. */
  answerHeight: number;
  /** A card says under its own key whether it has to fit the screen, without scrolling. Null takes that back. */
  setFit: (key: string, fits: boolean | null) => void;
  /** A long article says under its own key that it scrolls like a page: its text also passes beneath the header. */
  setArticle: (key: string, isArticle: boolean) => void;
};

export const ActivityCardLayout = createContext<CardLayout | null>(null);

/** Whether a component above already draws the frame of the activity, so that the screens inside draw none. */
export const ActivitySheetHost = createContext(false);
