import { createContext, type ReactNode } from 'react';
import type { CardNavigation } from './cardNavigation';

// How the frame of an activity and the cards deep inside it reach each other.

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

/** Watches for what the partner does, more closely than usual, until the returned function is called. */
export const PartnerUpdatesContext = createContext<(() => () => void) | null>(null);

/** Watches one game, at once if it is asked to, until the returned function is called. */
export const GameSessionContext = createContext<((gameId: string, refreshNow: boolean) => () => void) | null>(
  null,
);

/** Holds the cards still, say while an answer is being recorded. */
export const ActivityInteractionLock = createContext<((locked: boolean) => void) | null>(null);

/** Freezes the neighbours of a card while somebody drags it or types in it. The returned function releases them. */
export const ActivityAtHand = createContext<((by: 'finger' | 'keyboard') => () => void) | null>(null);

/** Whether the cards may not be moved now. */
export const ActivityInteractionLocked = createContext(false);

/** Whether the person has moved through the cards already, and the way to say that they have. */
export const ActivitySwipeHint = createContext<{ seen: boolean; markSeen: () => void } | null>(null);

/** Whether this page is the current one, so that its media, answers and notices may act. */
export const ActivityMediaActive = createContext(true);

/** Titles the frame while the screen has no title of its own. */
export const ActivityHeaderFallback = createContext<((title: string | null) => void) | null>(null);

export const ActivityNavigation = createContext<CardNavigation | null>(null);

export type CardLayout = {
  /** For the body of the cards. */
  height: number;
  /** The height of the band under the cards, where the owner of the sheet has asked for one. */
  responseBandHeight?: number;
  /** For a response that shares the band with buttons. */
  responseHeight: number;
  /** For an answer that has the band to itself. */
  answerHeight: number;
  /** A deck says under its own key whether it has to fit the screen. Null takes that back. */
  setFit: (key: string, fits: boolean | null) => void;
  /** A long article asks to be scrolled under the header. */
  setArticle: (key: string, isArticle: boolean) => void;
};

export const ActivityCardLayout = createContext<CardLayout | null>(null);

/** Whether somebody above already draws the frame of the activity. */
export const ActivitySheetHost = createContext(false);
