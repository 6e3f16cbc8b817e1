import type { Person } from '@/domain/base/common';

/** An invitation to a date that the other partner learns of at a chosen time, without learning which date. */
export type DateSurprise = {
  id: string;
  /** The date chosen. The partner's device doesn't get it. */
  materialId?: string;
  createdBy: Person;
  createdAt: number;
  scheduledAt: number;
  /** When the partner gets the invitation. */
  remindAt: number;
  /** What to prepare; may be empty. */
  preparation: string;
  /** Of the creator: the invitation names its times in this zone. */
  timezone: string;
  /** It was planned for the partner whom its author had then. Without this, it is for whoever comes next. */
  toPartner?: true;
  /** When it was planned, the partner could see that its author had this date among the favourites. */
  marked?: true;
  /** Absent until the partner has been told. */
  notifiedAt?: number;
  /** The creator has called it off. */
  withdrawn?: true;
};

/** A date that the two have begun. For each material, at most one has no `endedAt`. */
export type DateSession = {
  id: string;
  materialId: string;
  /** The material's title at the start. */
  title: string;
  startedBy: Person;
  createdAt: number;
  endedAt?: number;
  endedBy?: Person;
};
