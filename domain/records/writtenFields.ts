import type { WrittenFields } from '@/domain/base/edits';
import type { SharedEvent } from './calendar';
import type { SavedMoment } from './moments';
import type { Note, NoteNode } from './notes';
import type { Wish } from './wishes';

/**
 * How saves and deletions treat each field of the records that both partners may change and delete. `WrittenFields`
 * explains the four ways. A new field has to stand here before it compiles.
 */

export const wishFields = {
  title: 'words',
  description: 'words',
  link: 'words',
  category: 'whole',
  linkPreview: 'whole',
  imageKey: 'whole',
  imageUri: 'photo',
  imageCrop: 'whole',
  id: 'apart',
  subtitle: 'apart',
  done: 'apart',
  visibility: 'apart',
  owner: 'apart',
  author: 'apart',
  sharedOnce: 'apart',
  createdAt: 'apart',
  updatedAt: 'apart',
  firstSharedAt: 'apart',
  firstSharedDay: 'apart',
} satisfies WrittenFields<Wish>;

export const planFields = {
  title: 'words',
  note: 'words',
  activity: 'whole',
  visibility: 'whole',
  // The six fields from `date` to `kind` say when the event takes place. `eventEdit` compares them itself: if one has
  // changed, it saves all six.
  date: 'apart',
  isoDate: 'apart',
  monthDay: 'apart',
  time: 'apart',
  recurrence: 'apart',
  kind: 'apart',
  id: 'apart',
  owner: 'apart',
  profileKey: 'apart',
  toPartner: 'apart',
  reminder: 'apart',
  reminderFrom: 'apart',
  createdAt: 'apart',
  updatedAt: 'apart',
} satisfies WrittenFields<SharedEvent>;

export const momentFields = {
  answers: 'words',
  // Ids of photos. As "words", they keep somebody who doesn't know of a new photo yet from deleting the moment.
  mediaIds: 'words',
  id: 'apart',
  source: 'apart',
  question: 'apart',
  gameId: 'apart',
  adult: 'apart',
  paired: 'apart',
  title: 'apart',
  cover: 'apart',
  createdAt: 'apart',
  isoDate: 'apart',
  owner: 'apart',
} satisfies WrittenFields<SavedMoment>;

/** The fields with the content of a note: `document`, and older forms of the same (see `Note`). */
export type NoteBody = 'document' | 'blocks' | 'text' | 'checks';

export const noteFields = {
  title: 'words',
  color: 'whole',
  visibility: 'whole',
  collection: 'whole',
  id: 'apart',
  kind: 'apart',
  owner: 'apart',
  sharedOnce: 'apart',
  leftOver: 'apart',
  writtenAt: 'apart',
  createdAt: 'apart',
  updatedAt: 'apart',
} satisfies WrittenFields<Omit<Note, NoteBody>>;

/**
 * How saves and deletions treat the fields of a line, a photo or a link in a note (see `WrittenFields`). The title and
 * the description of a link aren't "words", since they come from the linked page and not from the partners.
 */
export const lineFields = {
  runs: 'words',
  caption: 'words',
  url: 'words',
  uri: 'photo',
  imageKey: 'photo',
  type: 'whole',
  done: 'whole',
  title: 'whole',
  description: 'whole',
  imageUri: 'whole',
  preview: 'whole',
  id: 'apart',
} satisfies WrittenFields<NoteNode>;
