import { createContext } from 'react';
import type { NoticeQueue } from './noticeQueue';

export type NoticeControl = {
  queue: NoticeQueue;
  /** Offers a place where notices can show. The returned function withdraws it. */
  register: (hostId: number, priority: number) => () => void;
  /** The only place that may show the notice at the moment. */
  host: number | null;
};

/** The way to the one queue. Where there is none, nobody has to be told anything. */
export const NoticeContext = createContext<NoticeControl | null>(null);

/** How many layers (sheets, full-screen viewers) lie around the reader: notices show on the topmost. */
export const NoticeDepth = createContext(0);
