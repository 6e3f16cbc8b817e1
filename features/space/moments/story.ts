import { mediaAnswer } from '@/domain/activities/answers';
import type { Drawing } from '@/domain/base/common';
import { persons } from '@/domain/pair/persons';
import type { Memory, SavedMoment } from '@/domain/records/moments';
import type { DayStamp, Person } from '@/domain/records/pairState';
import type { TimelineDay, TimelineMoment } from '@/domain/space/moments';

export type Names = Record<Person, string>;

/** One picture of an album: a memory, the cover of a wish, or a photo that answers a question. */
export type AlbumEntry = {
  id: string;
  imageKey?: string;
  uri?: string;
  drawing?: Drawing;
  memory?: Memory;
  day?: DayStamp;
  /** The saved moment that it belongs to. */
  savedId?: string;
  /** If the picture is somebody's answer to a question, the name of that person. */
  answerName?: string;
};

export type Album = { entries: AlbumEntry[]; index: number };

export function answerPhoto(answer: string | undefined): string | undefined {
  const media = mediaAnswer(answer);
  return media?.kind === 'photo' ? media.uri : undefined;
}

function memoryEntries({ media, day, saved }: TimelineMoment): AlbumEntry[] {
  return media.map((memory) => {
    const { id, imageKey, uri, drawing } = memory;
    return { id, imageKey, uri, drawing, memory, day, savedId: saved?.id };
  });
}

export function answerEntry(saved: SavedMoment, person: Person, uri: string, answerName: string): AlbumEntry {
  return { id: `${saved.id}:${person}`, uri, day: saved.isoDate, savedId: saved.id, answerName };
}

/** The photo with which a person has answered a question. It is shown among the moment's pictures, not as an answer. */
const galleryAnswer = (saved: SavedMoment, person: Person) =>
  saved.source.kind === 'question' ? answerPhoto(saved.answers[person]) : undefined;

/** The pictures of a moment. A wish shows its cover until it has photos of its own. */
export function storyMedia(moment: TimelineMoment, names: Names): AlbumEntry[] {
  const { saved, media, day } = moment;
  if (!saved) return memoryEntries(moment);
  if (saved.source.kind === 'wish' && !media.length) {
    return saved.cover ? [{ ...saved.cover, id: `${saved.id}:cover`, day, savedId: saved.id }] : [];
  }
  const answers = persons.flatMap((person) => {
    const uri = galleryAnswer(saved, person);
    return uri ? answerEntry(saved, person, uri, names[person]) : [];
  });
  return [...memoryEntries(moment), ...answers];
}

/** Who has a row under the pictures: everybody whose answer is still awaited, or isn't shown as one of the pictures. */
export function answerRows(saved: SavedMoment): Person[] {
  const awaited = saved.paired && saved.source.kind !== 'question';
  return persons.filter((person) => (saved.answers[person] ? !galleryAnswer(saved, person) : awaited));
}

/** The album with all memories of a moment, opened at one of them. */
export function albumOfMemory(days: readonly TimelineDay[], memoryId: string): Album | null {
  for (const moment of days.flatMap(({ moments }) => moments)) {
    const index = moment.media.findIndex(({ id }) => id === memoryId);
    if (index >= 0) return { entries: memoryEntries(moment), index };
  }
  return null;
}
