import type { ActivityRef, ChatMessage, ChatPage, ChatScope, ReadMarks } from '@/domain/records/dialogue';
import type { PairState, Person } from '@/domain/records/pairState';
import { chatPins } from '@/store/dialogue/pins';
import { unreadChatCount } from '@/store/dialogue/readMarks';
import { foundBy, shownMessages } from '@/store/dialogue/visibleMessages';
import { type Dialogue, type Line, lengthOfLines, placeFor, seenVersion } from './dialogue';
import { need } from './reading';
import { type Projections, project } from './viewerState';

/** The part of the dialogue that a phone asks for, and what it already has. */
export type PageRequest = {
  scope: ChatScope;
  /** The ids of the messages that the phone holds. Absent when it hasn't sent them. */
  held?: string[];
  /** The phone holds these messages as they were at this revision of the dialogue; 0 when that isn't known. */
  known: number;
};

export type CutPage = Pick<PairState, 'messages' | 'chatRead'> & {
  chatPage: ChatPage;
  /** The phone sends it back as `known` with its next request. */
  known: number;
};

const PAGE = 50;
const AROUND = 25;
const LONGEST_PAGE = 500;
/** In characters of JSON. */
const HEAVIEST_PAGE = 2_000_000;
/** How many messages are checked at a time, since it takes a while to find out whether the person sees a message. */
const PORTION = 64;

/**
 * Cuts out what the phone gets to see of a dialogue.
 *
 * @param state the whole state, as the person who asks has it
 */
export function cutPage(
  state: PairState,
  dialogue: Dialogue,
  request: PageRequest,
  projections: Projections,
): CutPage {
  const { scope, held = [], known } = request;
  const heldLines = dialogue.linesOf(held);
  const tail = newestPage(state, dialogue, PAGE).lines;
  const page = scope.query
    ? searchPage(state, dialogue, scope)
    : windowPage(state, dialogue, scope, firstOutdated(heldLines, known));

  const sent = new Set([...page.lines, ...tail, ...changedElsewhere(state, heldLines, request)]);
  const lines = [...sent].sort((a, b) => a.position - b.position);
  const isOutside = (line: Line) => !sent.has(line);
  const { pinned, unread } = dialogue;
  const pins = chatPins({ ...state, messages: messagesOf(seenOf(state, pinned)) });
  const unseen = unread[state.activePerson].filter(isOutside);
  const refs = activityRefs(state, dialogue, projections);
  const chatPage: ChatPage = {
    scope,
    ids: idsOf(page.lines),
    tail: idsOf(tail),
    older: page.older,
    newer: page.newer,
    revision: dialogue.revision,
    ...(held.length > 0 && { checkedIds: checkHeld(state, held, heldLines.filter(isOutside)) }),
    pins,
    pin: pins[0],
    pinCount: pins.length,
    outsideUnread: unreadChatCount({ ...state, messages: messagesOf(unseen) }),
    activityRefs: refs.filter(({ line }) => isOutside(line)).map(({ ref }) => ref),
  };
  return {
    messages: messagesOf(lines),
    chatRead: { me: marksOf(state, 'me', lines), partner: marksOf(state, 'partner', lines) },
    chatPage,
    known: knownAfter(request, dialogue),
  };
}

/**
 * The revision up to which the phone has all changes to its messages after this answer. A page from elsewhere in the
 * dialogue may not bring them all, so it leaves `known` as it is.
 */
function knownAfter({ scope, held, known }: PageRequest, { revision }: Dialogue): number {
  if (!held) return 0;
  return scope.anchor || scope.query ? known : revision;
}

const messagesOf = (lines: Line[]): ChatMessage[] => lines.map(({ message }) => message);
const idsOf = (lines: Line[]): string[] => lines.map(({ message }) => message.id);

function marksOf({ chatRead }: PairState, person: Person, lines: Line[]): ReadMarks {
  const marks = chatRead[person];
  return Object.fromEntries(
    lines.flatMap(({ message }) => {
      const version = seenVersion(marks, message);
      return version ? [[message.id, version]] : [];
    }),
  );
}

// --- Choosing the messages of a page

type Page = { lines: Line[]; older: boolean; newer: boolean };

/** @param outdated the oldest line that the phone has to get again */
function windowPage(state: PairState, dialogue: Dialogue, scope: ChatScope, outdated?: Line): Page {
  const anchor = scope.anchor ? dialogue.placeOf(scope.anchor) : -1;
  if (anchor >= 0) return pageAt(state, dialogue, anchor, scope.direction);
  const length = outdated ? lengthFrom(dialogue, outdated) : 0;
  return newestPage(state, dialogue, Math.min(Math.max(length, PAGE), LONGEST_PAGE));
}

function lengthFrom({ shown, reach }: Dialogue, { position }: Line): number {
  const here = reach(Number.POSITIVE_INFINITY, -1);
  const length = shown.length - placeFor(shown, Math.max(position, here));
  if (position < here && length < LONGEST_PAGE) need({ beside: { position: here, step: -1 } });
  return length;
}

function searchPage(
  state: PairState,
  dialogue: Dialogue,
  { query = '', anchor, direction }: ChatScope,
): Page {
  if (anchor) dialogue.placeOf(anchor);
  const messages = messagesOf(dialogue.lines);
  // A message without a `questionAnswer` may show that of another message of its session. So all messages of these
  // sessions are read first.
  dialogue.needNamed(
    messages.flatMap(({ scenarioSessionId, questionAnswer }) =>
      scenarioSessionId && !questionAnswer ? scenarioSessionId : [],
    ),
  );
  // `found` keeps which messages fit the search, since this function runs again whenever older messages have been read.
  const { found } = dialogue;
  const isNew = (message: ChatMessage) => !found.has(message);
  const isFound = foundBy(state, query);
  const matching = new Set(
    shownMessages({ ...state, messages }, isNew).flatMap(([stored, shown]) => (isFound(shown) ? stored : [])),
  );
  for (const message of messages) if (isNew(message)) found.set(message, matching.has(message));
  const matches = dialogue.shown.filter(({ message }) => found.get(message));
  const place = anchor ? matches.findLastIndex(({ message }) => message.id === anchor) : -1;
  const among = { shown: matches, reach: dialogue.reach, query };
  return place < 0 ? newestPage(state, among, PAGE) : pageAt(state, among, place, direction);
}

/**
 * The lines from which a page is cut: those of the whole dialogue, or those that a search finds. `reach` tells how far
 * they were read from the database: see `Dialogue`.
 */
type Row = Pick<Dialogue, 'shown' | 'reach'> & { query?: string };

function newestPage(state: PairState, row: Row, length: number): Page {
  const { lines, more } = walk(state, row, row.shown.length, -1, length);
  return { lines: lines.reverse(), older: more, newer: false };
}

/**
 * A page around the line at `anchor`, or on one side of it. That line is part of the page, so that the phone can join
 * the page to what it has.
 */
function pageAt(state: PairState, row: Row, anchor: number, direction?: ChatScope['direction']): Page {
  const length = (side: ChatScope['direction']) => (direction ? (direction === side ? PAGE : 0) : AROUND);
  const before = walk(state, row, anchor, -1, length('older'));
  const after = walk(state, row, anchor, 1, length('newer'));
  const self = seenOf(state, row.shown.slice(anchor, anchor + 1));
  return {
    lines: [...before.lines.reverse(), ...self, ...after.lines],
    older: before.more,
    newer: after.more,
  };
}

/** The next lines in one direction that the person sees, and whether there are more. */
function walk(state: PairState, { shown, reach, query }: Row, start: number, step: 1 | -1, length: number) {
  const end = reach(shown[start]?.position ?? Number.POSITIVE_INFINITY, step, query);
  const isHere = ({ position }: Line) => (end - position) * step >= 0;
  const found: Line[] = [];
  for (let place = start + step; found.length <= length && !isHeavy(found); place += step * PORTION) {
    const first = step > 0 ? place : Math.max(0, place - PORTION + 1);
    const portion = shown.slice(first, Math.max(0, step > 0 ? place + PORTION : place + 1)).filter(isHere);
    if (portion.length === 0) break;
    const seen = seenOf(state, portion);
    found.push(...(step > 0 ? seen : seen.reverse()));
  }
  if (found.length <= length && !isHeavy(found) && Number.isFinite(end))
    need({ beside: { position: end, step, query } });
  const lines = fitting(found.slice(0, length));
  return { lines, more: found.length > lines.length };
}

/** Whether these lines are too long for one page: a single drawing may have as many characters as a book. */
const isHeavy = (lines: Line[]) => lengthOfLines(lines) > HEAVIEST_PAGE;

/** As many of the first lines as fit into a page. At least one, so that a phone also gets past one that is too long. */
function fitting(lines: Line[]): Line[] {
  let count = lines.length;
  while (count > 1 && isHeavy(lines.slice(0, count))) count -= 1;
  return lines.slice(0, count);
}

function seenOf(state: PairState, lines: Line[]): Line[] {
  if (lines.length === 0) return lines;
  const seen = new Set(
    shownMessages({ ...state, messages: messagesOf(lines) }, () => true).map(([stored]) => stored),
  );
  return lines.filter(({ message }) => seen.has(message));
}

// --- Messages that the phone already has

/**
 * The oldest message that has changed since the phone got it, for example by a reaction. The page reaches back to it,
 * since the phone would otherwise show the old form for good.
 */
const firstOutdated = (held: Line[], known: number) => held.find(({ written }) => written > known);

/**
 * The messages on the phone that have changed, for a request that isn't for the newest page. They are sent beside the
 * page, since they may lie outside of it.
 */
function changedElsewhere(state: PairState, held: Line[], { scope, known }: PageRequest): Line[] {
  // With `known` 0, nobody can tell which of the phone's messages are out of date.
  if (known === 0 || !(scope.anchor || scope.query)) return [];
  const changed = held.filter(({ written }) => written > known);
  return changed.length > 0 ? fitting(seenOf(state, changed)) : [];
}

/**
 * The ids of the phone's messages that it gets again now, and of those that are gone. The phone deletes what is listed
 * here and not sent. What is sent again is listed as well, or the phone could take it for a new message.
 *
 * @param outside those of the phone's messages that still exist and aren't sent now
 */
function checkHeld(state: PairState, held: string[], outside: Line[]): string[] {
  const kept = new Set(idsOf(seenOf(state, outside)));
  return held.filter((id) => !kept.has(id));
}

// --- Messages that the cards of activities need

const DAY = 86_400_000;
const RECENT = 30 * DAY;

/**
 * What the screens of activities have to know of messages that the phone doesn't have, such as the id of a question's
 * message. Sessions that ended long ago are left out.
 */
function activityRefs(state: PairState, dialogue: Dialogue, projections: Projections) {
  const { dismissedSuggestions, sharedEvents, scenarioSessions } = state;
  const today = Math.floor(Date.now() / DAY);
  const from = [dialogue.activityChanges, dismissedSuggestions, sharedEvents, scenarioSessions, today];
  return project(projections, 'activities', from, () => {
    const open = new Set(scenarioSessions.flatMap(({ id, endedAt }) => (endedAt ? [] : [id])));
    dialogue.needNamed([...open]);
    const needed = dialogue.activities.filter(({ message }) => {
      const { invitation, scenarioSessionId = '', systemEvent, createdAt = 0 } = message;
      const at = systemEvent?.updatedAt ?? createdAt;
      return invitation || open.has(scenarioSessionId) || at > today * DAY - RECENT;
    });
    return seenOf(state, needed).map((line) => ({ line, ref: activityRef(line.message) }));
  });
}

function activityRef(message: ChatMessage): ActivityRef {
  const { id, scenarioSessionId, scenarioStepId, actor, systemEvent, createdAt, invitation } = message;
  return {
    id,
    session: scenarioSessionId,
    step: scenarioStepId,
    actor,
    updated: systemEvent?.updatedAt,
    at: createdAt,
    ...(invitation && { game: invitation.gameId, by: invitation.by }),
  };
}
