import { activityInfo, creatorActivityInfo } from '@/domain/activities/activityInfo';
import { activityCatalog } from '@/domain/activities/builtInGames';
import { assignedTask, dailyTaskCatalog } from '@/domain/activities/dailyTasks';
import { dates } from '@/domain/activities/texts/builtInDates';
import { serverNow } from '@/domain/base/clocks';
import { hashCharacters } from '@/domain/base/hash';
import { dayStamp } from '@/domain/base/localTime';
import { remembered } from '@/domain/base/remembered';
import {
  catalogueCollection,
  catalogueMaterial,
  materialSelectionProfile,
} from '@/domain/catalogue/liveCatalogue';
import type { SelectionProfile } from '@/domain/catalogue/types';
import type { MaterialReference } from '@/domain/records/moods';
import type { Note, NoteCheckNode } from '@/domain/records/notes';
import type { PairState, Person } from '@/domain/records/pairState';
import type { Wish } from '@/domain/records/wishes';
import { legacyNodes, lineText } from '@/store/notes/noteDocument';
import {
  dateProfiles,
  gameProfiles,
  presenceProfile,
  restProfile,
  writtenGameProfile,
} from './fixedProfiles';
import { textProfile } from './textProfile';

/** Something to do together that may suit the moods of the day. */
export type MoodCandidate = {
  ref: MaterialReference;
  key: string;
  title: string;
  /** Where it comes from, such as «Общее желание». No screen shows this; it is a part of `materialSignature`. */
  source: string;
  profile: SelectionProfile;
  /** The highest comes first. */
  priority: number;
  /** Only games that are not from the catalogue have it: whether the pair has played it before. */
  replay?: boolean;
  /** The one of the two who prepares it, when the other has no strength for that. */
  preparationBy?: Person;
};

/** The key by which `MoodFeedbackEntry` names a material. */
export const materialKey = ({ kind, id, itemId = '' }: MaterialReference): string =>
  `${kind}:${id}:${itemId}`;

/** A hash of the material's content. A proposal stores it, and is outdated once the hash is another one. */
export function materialSignature({ title, source, profile }: MoodCandidate): string {
  return hashCharacters(JSON.stringify([title, source, profile])).toString(16);
}

/** The pair's own wishes, lists and plans come before ideas that every pair gets. */
export const OWN_PRIORITY = 100;
const MEMORY_PRIORITY = 80;
const PRIORITY = 20;

/** What is known of a material. If it has no `profile`, it is never proposed. */
type Material = Pick<MoodCandidate, 'title' | 'source' | 'priority' | 'replay'> & {
  profile?: SelectionProfile | null;
};

/** @param doneAllowed whether fulfilled wishes and ticked items still count */
export function resolveMoodMaterial(
  state: PairState,
  ref: MaterialReference,
  time: number = serverNow(),
  doneAllowed = true,
): MoodCandidate | null {
  const material = findMaterial(state, ref, time, doneAllowed);
  if (!material?.profile) return null;
  return { ref, key: materialKey(ref), ...material, profile: material.profile };
}

function findMaterial(
  state: PairState,
  { kind, id, itemId }: MaterialReference,
  time: number,
  doneAllowed: boolean,
): Material | undefined {
  switch (kind) {
    case 'wish':
      return wish(state, id, doneAllowed);
    case 'check':
      return listItem(state, id, itemId, doneAllowed);
    case 'date':
      return dateIdea(state, id);
    case 'event':
      return plan(state, id, time);
    case 'memory':
      return memory(state, id);
    case 'task':
      return task(state, id, time);
    default:
      return game(state, id);
  }
}

const indexById = remembered(
  (items: readonly { id: string }[]) => new Map(items.map((item) => [item.id, item])),
);
/** Finds an item by an index. A pair may have thousands of photos, and each of them is looked up here. */
const findById = <Item extends { id: string }>(items: readonly Item[], id: string) =>
  indexById(items).get(id) as Item | undefined;

function wish({ wishes }: PairState, id: string, doneAllowed: boolean): Material | undefined {
  const found = findById(wishes, id);
  if (!found || (found.done && !doneAllowed)) return undefined;
  return {
    title: found.title,
    source: 'Общее желание',
    priority: OWN_PRIORITY,
    profile: wishProfile(found),
  };
}

function wishProfile({ title, subtitle = '', category }: Wish): SelectionProfile | null {
  if (/^(?:купить|заказать|забрать|забронировать)/i.test(title)) return null;
  if (category === 'Кино' || category === 'Книги') return restProfile;
  return textProfile(`${title} ${subtitle}`);
}

export const noteChecks = remembered((note: Note) =>
  legacyNodes(note).filter((node): node is NoteCheckNode => node.type === 'check'),
);

function listItem(
  { notes }: PairState,
  noteId: string,
  itemId: string | undefined,
  doneAllowed: boolean,
): Material | undefined {
  const note = findById(notes, noteId);
  if (!note || note.visibility === 'private') return undefined;
  const item = noteChecks(note).find((node) => node.id === itemId);
  if (!item || (item.done && !doneAllowed)) return undefined;
  const title = lineText(item);
  return {
    title,
    source: `Список «${note.title}»`,
    priority: OWN_PRIORITY,
    profile: textProfile(`${title} ${note.title}`),
  };
}

function dateIdea({ savedDates }: PairState, id: string): Material | undefined {
  const idea = dates.find((date) => date.id === id);
  if (!idea) return undefined;
  const { title, description } = idea;
  const saved = savedDates.includes(id);
  return {
    title,
    source: saved ? 'Сохранённое свидание' : 'Идея свидания',
    priority: saved ? OWN_PRIORITY : PRIORITY,
    profile: dateProfiles.get(id) ?? textProfile(`${title} ${description}`),
  };
}

function plan(state: PairState, id: string, time: number): Material | undefined {
  const event = findById(state.sharedEvents, id);
  if (!event || event.visibility === 'private') return undefined;
  const { title, isoDate, note = '', activity } = event;
  if (activity?.kind === 'checkin') return undefined;
  const planned = activity && resolveMoodMaterial(state, { kind: activity.kind, id: activity.id }, time);
  return {
    title,
    source: `Ваш план · ${isoDate}`,
    priority: OWN_PRIORITY,
    profile: planned?.profile ?? textProfile(`${title} ${note}`),
  };
}

function memory({ memories }: PairState, id: string): Material | undefined {
  const found = findById(memories, id);
  if (!found) return undefined;
  return {
    title: found.drawing?.length ? 'Рисунок' : 'Фото',
    source: 'Общее воспоминание',
    priority: MEMORY_PRIORITY,
    profile: textProfile(found.title),
  };
}

const CATALOGUE_TASK = 'catalog:';

function task({ dailyTasks }: PairState, id: string, time: number): Material | undefined {
  if (id.startsWith(CATALOGUE_TASK)) {
    const listed = dailyTaskCatalog.find(
      (each) => each.kind !== 'game' && each.id === id.slice(CATALOGUE_TASK.length),
    );
    return (
      listed && {
        title: listed.title,
        source: 'Задание для двоих',
        priority: PRIORITY,
        profile: presenceProfile,
      }
    );
  }
  if (id !== dayStamp(time)) return undefined;
  const record = dailyTasks[id];
  const { kind, title, gameId } = assignedTask(id, record);
  if (kind === 'wish' || record?.completedBy.length === 2) return undefined;
  return {
    title,
    source: 'Задание для двоих на сегодня',
    priority: PRIORITY,
    profile: gameId ? gameProfiles.get(gameId) : presenceProfile,
  };
}

function game(state: PairState, id: string): Material | undefined {
  const material = catalogueMaterial(id);
  if (material) {
    const collection = catalogueCollection(material.collectionId);
    return (
      collection && {
        title: material.title,
        source: collection.title,
        priority: PRIORITY,
        profile: materialSelectionProfile(material),
      }
    );
  }

  const written = state.customGames.find((each) => each.id === id);
  const info = written
    ? creatorActivityInfo(written)
    : (activityCatalog.find((each) => each.id === id) ??
      (id === 'author-morva' ? activityInfo(id) : undefined));
  if (!info) return undefined;
  const { completedGames, completedBy } = state;
  return {
    title: info.title,
    source: 'Игра для двоих',
    priority: PRIORITY,
    profile: written ? writtenGameProfile(written.kind, info.tier !== 'classic') : gameProfiles.get(id),
    replay: [completedGames, completedBy.me, completedBy.partner].some((games) => games.includes(id)),
  };
}
