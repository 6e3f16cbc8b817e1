import { createContext } from 'react';
import type { NoticeQueue } from './noticeQueue';

export type NoticeControl = {
  queue: NoticeQueue;
  /** Offers a place where notices can show. The returned function withdraws it. */
  register: (hostId: number, priority: number) => () => void;
  /** The id of the only place that may show the notice at the moment. */
  host: number | null;
};

/** The notices of the whole application. Null outside `NoticeProvider`, where none can show. */
export const NoticeContext = createContext<NoticeControl | null>(null);

/** How many layers, such as sheets and full-screen viewers, a component lies in. Notices show on the topmost layer. */
export const NoticeDepth = createContext(0);
