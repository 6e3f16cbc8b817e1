import { serverNow } from '@/domain/base/clocks';
import { fields, isFiniteNumber, isId, isPerson, isText } from '@/domain/base/shapes';
import { catalogueMaterial, materialAdult } from '@/domain/catalogue/liveCatalogue';
import { upsertDialogueEvent } from '@/domain/dialogue/dialogueEvents';
import { placeOfEvent } from '@/domain/dialogue/messages';
import { adultActivityAllowed } from '@/domain/pair/adultContent';
import { otherPerson } from '@/domain/pair/persons';
import type { DateSession } from '@/domain/records/dates';
import type { ChatMessage, SystemEvent } from '@/domain/records/dialogue';
import type { PairState } from '@/domain/records/pairState';
import type { ActionOf, DateSessionAction } from '@/store/actions';
import { soundRecords } from '@/store/restoreRecords';
import { awardRubySession } from '@/store/rewards/rubyAwards';

/** A date from the moment at which the pair begins it until either of them ends it. */

const ID_LENGTH = 200;
const keyPrefix = 'date-session:';

const underWay = 'Свидание идёт';
const over = 'Свидание состоялось';

type Sessions = Partial<Pick<PairState, 'dateSessions'>>;

// --- Finding a date, and its card in the dialogue

export const dateSessionKey = (id: string): string => keyPrefix + id;

/** The session with the id, or without an id the one that is under way. */
export function dateSessionFor(
  { dateSessions = [] }: Sessions,
  materialId: string,
  id?: string,
): DateSession | undefined {
  return dateSessions.findLast(
    (session) =>
      session.materialId === materialId && (id ? session.id === id : session.endedAt === undefined),
  );
}

export function activeDateSession(state: Sessions, materialId: string): DateSession | undefined {
  return dateSessionFor(state, materialId);
}

export type DateDialogueContent = {
  title: string;
  subtitle: string;
  icon: 'check-circle' | 'heart';
  chevron: true;
};

/** The card of a message about a date; none for other messages. */
export function dateDialogueContent(
  { dateSessions = [] }: Sessions,
  { targetId, text, systemEvent }: Pick<ChatMessage, 'targetId' | 'text' | 'systemEvent'>,
): DateDialogueContent | undefined {
  const id = targetId?.startsWith(keyPrefix) && targetId.slice(keyPrefix.length);
  if (!id) return undefined;
  const session = dateSessions.find((each) => each.id === id);
  const ended = session?.endedAt !== undefined || systemEvent?.status === 'completed';
  return {
    title: session?.title ?? text.split('\n', 1)[0] ?? '',
    subtitle: ended ? over : underWay,
    icon: ended ? 'check-circle' : 'heart',
    chevron: true,
  };
}

// --- Beginning and ending a date

export function reduceDateSession(state: PairState, action: DateSessionAction): PairState {
  switch (action.type) {
    case 'DATE_SESSION_START':
      return startDate(state, action);
    case 'DATE_SESSION_FINISH':
      return finishDate(state, action);
    default:
      action satisfies never;
      return state;
  }
}

function startDate(state: PairState, action: ActionOf<'DATE_SESSION_START'>): PairState {
  const { id, materialId, previousId, now: createdAt = serverNow() } = action;
  const { activePerson: startedBy, dateSessions = [] } = state;
  if (!isText(id) || !id || id.length > ID_LENGTH || createdAt < 0) return state;
  if (dateSessions.some((session) => session.id === id)) return state;

  const material = catalogueMaterial(materialId);
  if (!material?.date || (materialAdult(material) && !adultActivityAllowed(state))) return state;

  // If both begin the same date at once, the second start doesn't know of the first one's session, and does nothing.
  const previous = dateSessions.findLast((session) => session.materialId === material.id);
  if (previous?.id !== previousId || activeDateSession(state, material.id)) return state;

  const { title } = material;
  const session: DateSession = { id, materialId: material.id, title, startedBy, createdAt };
  return writeEvent(
    { ...state, dateSessions: [...dateSessions, session] },
    session,
    { kind: 'invitation', status: 'accepted' },
    { text: `${title}\n${underWay}`, pinnedAt: createdAt },
    createdAt,
  );
}

function finishDate(state: PairState, { id, now = serverNow() }: ActionOf<'DATE_SESSION_FINISH'>): PairState {
  const session = state.dateSessions?.find((each) => each.id === id);
  if (!session || session.endedAt !== undefined) return state;
  const category = catalogueMaterial(session.materialId)?.categoryId ?? 'dates';
  const next = endDate(state, session, now, 'latest');
  return awardRubySession(next, `date:${id}`, `Свидание · ${session.title}`, now, category);
}

/**
 * Ends the dates that are under way when one of the two leaves the pair. Their cards stay at their place in the
 * dialogue, and nobody gets rubies.
 */
export function endDatesLeftBehind(state: PairState, now: number): PairState {
  const open = (state.dateSessions ?? []).filter(({ endedAt }) => endedAt === undefined);
  return open.reduce((next, session) => endDate(next, session, now, 'preserve'), state);
}

function endDate(state: PairState, session: DateSession, now: number, mode: EventMode): PairState {
  const { activePerson: endedBy, dateSessions } = state;
  // The partner may have begun the date, and their clock may be ahead of this one.
  const endedAt = Math.max(now, session.createdAt);
  const ended: DateSession = { ...session, endedAt, endedBy };
  const next = { ...state, dateSessions: dateSessions.map((each) => (each === session ? ended : each)) };
  // Somebody has deleted the message about this date, so it isn't written again.
  if (mode === 'preserve' && placeOfEvent(state, dateSessionKey(session.id)) < 0) return next;
  return writeEvent(
    next,
    session,
    { kind: 'result', status: 'completed' },
    { text: `${session.title}\n${over}`, pinnedAt: undefined },
    endedAt,
    mode,
  );
}

type EventMode = Parameters<typeof upsertDialogueEvent>[4];

function writeEvent(
  state: PairState,
  { id, materialId }: DateSession,
  event: Pick<SystemEvent, 'kind' | 'status'>,
  message: Pick<ChatMessage, 'text' | 'pinnedAt'>,
  time: number,
  mode: EventMode = 'latest',
): PairState {
  const { activePerson } = state;
  const key = dateSessionKey(id);
  const links = {
    gameId: materialId,
    targetId: key,
    actor: activePerson,
    notificationFor: otherPerson(activePerson),
  };
  return upsertDialogueEvent(state, { key, ...event }, { ...message, ...links }, time, mode);
}

// --- Reading stored dates

const hasShape = fields<DateSession>({
  id: isId,
  materialId: isText,
  title: isText,
  startedBy: isPerson,
  createdAt: (time) => isFiniteNumber(time) && time >= 0,
});

function isSession(value: unknown): value is DateSession {
  if (!hasShape(value)) return false;
  const { createdAt, endedAt, endedBy } = value;
  return endedAt === undefined || (isFiniteNumber(endedAt) && endedAt >= createdAt && isPerson(endedBy));
}

export function restoreDateSessions(stored: unknown): DateSession[] {
  return soundRecords(stored, isSession);
}
