import { activityInfo } from '@/domain/activities/activityInfo';
import { answerLabel, mediaAnswer } from '@/domain/activities/answers';
import { activityCatalog } from '@/domain/activities/builtInGames';
import { scenarioStepRevealed, sessionOrganizer } from '@/domain/activities/questionSteps';
import { serverNow } from '@/domain/base/clocks';
import { dayStamp } from '@/domain/base/localTime';
import { sameContent } from '@/domain/base/sameContent';
import { catalogueMaterial, guessCollectionOf, guessGameId } from '@/domain/catalogue/liveCatalogue';
import type { TableGame } from '@/domain/records/games';
import type { Memory, MomentSource, SavedMoment } from '@/domain/records/moments';
import type { DayStamp, PairState, Person } from '@/domain/records/pairState';
import type { ScenarioSession } from '@/domain/records/sessions';
import { memoryDay, removeMoments } from './memories';
import { savedMomentId } from './savedMomentId';
import { canReadEntry } from './sharedRecords';
import { wishCover } from './wishes';

export type MomentContent = {
  question?: string;
  /** Both partners answer. */
  paired: boolean;
  title?: string;
  cover?: SavedMoment['cover'];
  /** The answers already given to a question. With `snapshot`, nobody can add others to the moment. */
  answers?: SavedMoment['answers'];
  snapshot?: boolean;
};

export type MomentPhoto = { id: string; uri: string };

export type MomentAction =
  | ({ type: 'MOMENT_SAVE'; source: MomentSource; photos: MomentPhoto[]; now?: number } & Partial<Written>)
  | ({ type: 'MOMENT_ANSWER'; id: string } & Written)
  | { type: 'MOMENT_DELETE'; id: string; seen?: string[] };

/** `before` is the text that the person began with. If another device of theirs has changed it since, both texts stay. */
type Written = { answer: string; before?: string };

const ANSWER_LIMIT = 3000;

// --- What a moment is about: its game, date or question

export function savedMomentFor(
  state: Pick<PairState, 'savedMoments'>,
  source: MomentSource,
): SavedMoment | undefined {
  const id = savedMomentId(source);
  return state.savedMoments.find((moment) => moment.id === id);
}

const LEGACY = 'legacy:';

/** The games of `SmallGame` leave no session behind, so the id is made of the game and the time when it began. */
export function legacyMomentSource(
  state: Pick<PairState, 'activePerson' | 'activityStarts'>,
  gameId: string,
): MomentSource {
  return { kind: 'game', id: LEGACY + JSON.stringify([gameId, startOfGame(state, gameId)]) };
}

/** The id of the game, if the source with this id was made by `legacyMomentSource`. */
export function legacyMomentGame(id: string): string | undefined {
  const [gameId] = id.startsWith(LEGACY) ? playIn(id.slice(LEGACY.length)) : [];
  return typeof gameId === 'string' ? gameId : undefined;
}

type Occasions = Pick<PairState, 'tableGames' | 'guessGames' | 'scenarioSessions' | 'dateSessions'>;

/** The title of the game or date that a moment is about. */
export function momentOccasion(
  state: Occasions,
  { source: { kind, id }, gameId }: Pick<SavedMoment, 'source' | 'gameId'>,
): string | undefined {
  const named = <Entry extends { id: string; title: string }>(entries: readonly Entry[]) =>
    entries.find((entry) => entry.id === id)?.title;
  if (kind === 'date') return named(state.dateSessions) ?? catalogueMaterial(gameId ?? '')?.title;
  if (kind !== 'game') return undefined;
  const builtIn = legacyMomentGame(id);
  if (builtIn) return activityCatalog.find((game) => game.id === builtIn)?.title;
  return (
    named(state.tableGames) ??
    (state.guessGames.some((game) => game.id === id) ? 'Кто из нас' : named(state.scenarioSessions)) ??
    (gameId && (guessCollectionOf(gameId) ? 'Кто из нас' : activityInfo(gameId).title))
  );
}

/** The id of the game, date or question that a moment is about. */
export function momentActivity(state: Occasions, { kind, id }: MomentSource): string | undefined {
  const withId = <Entry extends { id: string }>(entries: readonly Entry[]) =>
    entries.find((entry) => entry.id === id);
  if (kind === 'date') return withId(state.dateSessions)?.materialId;
  if (kind === 'question') return activityOf(withId(state.scenarioSessions));
  if (kind !== 'game') return undefined;
  const guess = withId(state.guessGames);
  return (
    legacyMomentGame(id) ??
    withId(state.tableGames)?.gameId ??
    (guess && guessGameId(guess.collectionId)) ??
    activityOf(withId(state.scenarioSessions))
  );
}

const activityOf = (session?: ScenarioSession) => session?.catalogueId ?? session?.gameId;

function playIn(text: string): unknown[] {
  try {
    const parts = JSON.parse(text);
    return Array.isArray(parts) ? parts : [];
  } catch {
    return [];
  }
}

function startOfGame(state: Pick<PairState, 'activePerson' | 'activityStarts'>, gameId: string): number {
  return state.activityStarts[`${state.activePerson}:game:${gameId}`] ?? 0;
}

// --- What can be saved as a moment

/** Null when there is nothing to remember yet: a date or game that isn't over, an unfulfilled wish, a hidden answer. */
export function momentContent(state: PairState, source: MomentSource): MomentContent | null {
  const { id } = source;
  switch (source.kind) {
    case 'own':
      return { question: 'Что хочется запомнить?', paired: false };
    case 'date':
      return state.dateSessions.some((date) => date.id === id && date.endedAt)
        ? { question: 'Какой момент этого свидания хочется повторить?', paired: true }
        : null;
    case 'wish':
      return wishContent(state, id);
    case 'game':
      return gameIsOver(state, source)
        ? { question: 'Какой момент этой игры запомнился больше всего?', paired: true }
        : null;
    case 'question':
      return questionContent(state, source);
  }
}

const ofWish: MomentContent = { question: 'Что хочется запомнить об этом дне?', paired: true };

/** As `momentContent`, for a moment that somebody is writing: the partner may delete its wish before it is saved. */
export function writtenMomentContent(state: PairState, source: MomentSource): MomentContent | null {
  const isGone = source.kind === 'wish' && !state.wishes.some(({ id }) => id === source.id);
  if (!isGone) return momentContent(state, source);
  const { title, cover } = savedMomentFor(state, source) ?? {};
  return { ...ofWish, title, cover };
}

function wishContent(state: PairState, id: string): MomentContent | null {
  const wish = state.wishes.find((one) => one.id === id);
  if (!wish?.done || !canReadEntry(wish, state.activePerson)) return null;
  const cover = wishCover(wish);
  return {
    ...ofWish,
    title: wish.title,
    ...(cover && { cover: { imageKey: '', ...cover } }),
  };
}

function gameIsOver(state: PairState, { id, round }: MomentSource): boolean {
  if (id.startsWith(LEGACY)) return latestPlayIsOver(state, id.slice(LEGACY.length));
  return (
    state.tableGames.some(
      (game) => game.id === id && tableGameIsOver(game) && (round === undefined || round === game.round),
    ) ||
    state.guessGames.some((game) => game.id === id && game.stage === 'complete') ||
    state.scenarioSessions.some((session) => session.id === id && session.endedAt && !session.cancelledAt)
  );
}

function latestPlayIsOver(state: PairState, play: string): boolean {
  const [gameId, startedAt] = playIn(play);
  return (
    typeof gameId === 'string' &&
    activityCatalog.some((game) => game.id === gameId) &&
    state.completedBy[state.activePerson].includes(gameId) &&
    startedAt !== 0 &&
    startedAt === startOfGame(state, gameId)
  );
}

function tableGameIsOver({ status, alias, tic, truth, wish }: TableGame): boolean {
  if (status === 'declined') return false;
  return Boolean(
    alias?.phase === 'complete' ||
      tic?.result ||
      truth?.completed ||
      (status === 'closed' && wish?.completed),
  );
}

function questionContent(state: PairState, source: MomentSource): MomentContent | null {
  const session = state.scenarioSessions.find(({ id }) => id === source.id);
  const card = session?.cards.find(({ id }) => id === source.cardId) ?? session?.cards[0];
  if (!session || !card || !scenarioStepRevealed(session, card.id)) return null;

  const oneWay = session.interaction === 'one-way';
  const persons: Person[] = oneWay ? [sessionOrganizer(session)] : ['me', 'partner'];
  const answers: SavedMoment['answers'] = {};
  for (const person of persons) {
    const answer = session.answers[card.id]?.[person];
    const media = mediaAnswer(answer);
    if (!answer?.trim() || media?.kind === 'voice') return null;
    // A photo stays as it is stored, so that the moment can show it.
    answers[person] = media ? answer : answerLabel(card, answer);
  }
  return { ...(!oneWay && { question: card.prompt }), paired: !oneWay, answers, snapshot: true };
}

// --- Saving, answering and deleting moments

/** `capture` sends the photos to the dialogue, which makes memories of them. */
export function reduceSavedMoments(
  state: PairState,
  action: MomentAction,
  capture: (state: PairState, photos: MomentPhoto[], now: number, takenAt?: string) => PairState,
): PairState {
  switch (action.type) {
    case 'MOMENT_SAVE':
      return saveMoment(state, action, capture);
    case 'MOMENT_ANSWER':
      return answerMoment(state, action);
    case 'MOMENT_DELETE': {
      const moment = state.savedMoments.find(({ id }) => id === action.id);
      if (!moment) return state;
      const savedMoments = state.savedMoments.filter((one) => one !== moment);
      return removeMoments({ ...state, savedMoments }, moment.mediaIds);
    }
    default:
      action satisfies never;
      return state;
  }
}

function saveMoment(
  state: PairState,
  action: Extract<MomentAction, { type: 'MOMENT_SAVE' }>,
  capture: Parameters<typeof reduceSavedMoments>[2],
): PairState {
  const { source, now = serverNow() } = action;
  const { activePerson } = state;
  const content = writtenMomentContent(state, source);
  const answer = action.answer?.trim() ?? '';
  const photos = action.photos.filter((photo) => photo.id && photo.uri?.trim());
  if (!content || answer.length > ANSWER_LIMIT) return state;
  if (!content.snapshot && !answer && !photos.length && source.kind !== 'wish') return state;
  const existing = savedMomentFor(state, source);
  if (existing && source.kind === 'own' && existing.owner !== activePerson) return state;

  const activity = momentActivity(state, source);
  const gameId = source.kind === 'game' ? (activity ?? existing?.gameId) : undefined;
  const captured = capture(state, photos, now, activity);
  const newMedia = photos.flatMap((photo) =>
    captured.memories.filter((memory) => memory.sourceMessageId === photo.id).map((memory) => memory.id),
  );
  const answers = {
    ...existing?.answers,
    ...(answer && { [activePerson]: writtenOn(existing?.answers[activePerson], answer, action.before) }),
  };
  const moment: SavedMoment = {
    id: savedMomentId(source),
    source,
    createdAt: now,
    isoDate: dayStamp(now),
    owner: activePerson,
    ...existing,
    question: content.question,
    ...(gameId && { gameId }),
    paired: content.paired,
    title: content.title,
    cover: content.cover,
    answers: content.snapshot ? (content.answers ?? {}) : answers,
    mediaIds: [...new Set([...(existing?.mediaIds ?? []), ...newMedia])],
  };
  if (!existing) return { ...captured, savedMoments: [moment, ...captured.savedMoments] };
  return sameContent(existing, moment) ? captured : replaceMoment(captured, moment);
}

/** An answer with what its writer has added on another device meanwhile. */
function writtenOn(stored: string | undefined, answer: string, before: string | undefined): string {
  const isKnown = !stored || before === undefined || stored === before.trim() || answer.includes(stored);
  if (isKnown) return answer;
  return holds(stored, answer) ? stored : `${answer}\n${stored}`;
}

const holds = (stored: string, answer: string) => `\n${stored}\n`.includes(`\n${answer}\n`);

/** Whether the moment holds the answer, alone or beside what was written on another device. */
export const holdsAnswer = ({ answers }: SavedMoment, person: Person, answer: string): boolean =>
  holds(answers[person] ?? '', answer);

function answerMoment(
  state: PairState,
  { id, before, ...action }: Extract<MomentAction, { type: 'MOMENT_ANSWER' }>,
): PairState {
  const { activePerson } = state;
  const answer = action.answer.trim();
  const moment = state.savedMoments.find((one) => one.id === id);
  if (!moment || !answer || answer.length > ANSWER_LIMIT) return state;
  if (moment.source.kind === 'question' || !(moment.paired || moment.owner === activePerson)) return state;
  const stored = moment.answers[activePerson];
  const written = writtenOn(stored, answer, before);
  if (written === stored) return state;
  return replaceMoment(state, { ...moment, answers: { ...moment.answers, [activePerson]: written } });
}

function replaceMoment(state: PairState, moment: SavedMoment): PairState {
  return { ...state, savedMoments: state.savedMoments.map((one) => (one.id === moment.id ? moment : one)) };
}

// --- All moments, ordered by day

/** Whether the active person has put something into the moment, be it a photo alone. */
export const hasSaved = (
  { activePerson, memories }: Pick<PairState, 'activePerson' | 'memories'>,
  { owner, answers, mediaIds }: SavedMoment,
): boolean =>
  owner === activePerson ||
  Boolean(answers[activePerson]) ||
  memories.some((memory) => memory.owner === activePerson && mediaIds.includes(memory.id));

/** A saved moment, or the photos of one day that belong to none. */
export type TimelineMoment = {
  id: string;
  /** Absent for photos whose day `memoryDay` can't tell. */
  day?: DayStamp;
  createdAt: number;
  saved?: SavedMoment;
  media: Memory[];
};

export type TimelineDay = {
  day?: DayStamp;
  moments: TimelineMoment[];
  /** A day with very many moments is divided into parts. The first has no number, the second is 1. */
  part?: number;
};

/** Longer days are divided: a screen draws a whole day at once, and thousands of moments would stop the phone. */
const MOST_OF_A_DAY = 30;

function daysOf(day: DayStamp | undefined, moments: TimelineMoment[]): TimelineDay[] {
  const days: TimelineDay[] = [];
  for (let start = 0; start < moments.length; start += MOST_OF_A_DAY) {
    const ofPart = moments.slice(start, start + MOST_OF_A_DAY);
    days.push({ day, moments: ofPart, ...(days.length > 0 && { part: days.length }) });
  }
  return days;
}

/** Newest first; what has no day comes last. */
export function momentTimeline(state: Pick<PairState, 'savedMoments' | 'memories'>): TimelineDay[] {
  const memories = new Map(state.memories.map((memory) => [memory.id, memory]));
  const used = new Set<Memory>();
  const moments: TimelineMoment[] = [];
  for (const saved of state.savedMoments) {
    const media = saved.mediaIds.flatMap((id) => memories.get(id) ?? []);
    if (!media.length && !saved.title && !Object.values(saved.answers).some(Boolean)) continue;
    for (const memory of media) used.add(memory);
    moments.push({ id: saved.id, day: saved.isoDate, createdAt: saved.createdAt, saved, media });
  }

  const loose = groupBy(
    state.memories.filter((memory) => !used.has(memory)),
    (memory) => memoryDay(memory) ?? undefined,
  );
  for (const [day, group] of loose) {
    const media = group.sort((a, b) => (b.createdAt ?? 0) - (a.createdAt ?? 0));
    moments.push({ id: `media-day:${day ?? 'unknown'}`, day, createdAt: media[0]?.createdAt ?? 0, media });
  }

  moments.sort(
    (a, b) => compareTexts(b.day ?? '', a.day ?? '') || b.createdAt - a.createdAt || compareTexts(a.id, b.id),
  );
  return [...groupBy(moments, (moment) => moment.day)].flatMap(([day, ofDay]) => daysOf(day, ofDay));
}

function compareTexts(a: string, b: string): number {
  if (a === b) return 0;
  return a < b ? -1 : 1;
}

/** The groups come in the order of their first values. */
function groupBy<T, Key>(values: T[], keyOf: (value: T) => Key): Map<Key, T[]> {
  const groups = new Map<Key, T[]>();
  for (const value of values) {
    const key = keyOf(value);
    const group = groups.get(key);
    if (group) group.push(value);
    else groups.set(key, [value]);
  }
  return groups;
}
