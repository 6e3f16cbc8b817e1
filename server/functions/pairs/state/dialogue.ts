import { withEntries } from '@/domain/base/copies';
import { remembered } from '@/domain/base/remembered';
import { dialogueMessages, isDialogueEvent, notificationVersion } from '@/domain/dialogue/dialogueEvents';
import {
  type DialogueSource,
  dialogueEventKey,
  heldMessages,
  isUnsettled,
  partOfDialogue,
  sourceOf,
} from '@/domain/dialogue/messages';
import { persons } from '@/domain/pair/persons';
import type { ChatMessage, ReadMarks } from '@/domain/records/dialogue';
import type { PairState, Person } from '@/domain/records/pairState';
import { projectMoodMessage } from '@/store/dialogue/moodMessages';
import { incomingMessage } from '@/store/dialogue/readMarks';
import { need } from './reading';

/** A message of the dialogue, as the server stores it. */
export type Line = {
  readonly message: ChatMessage;
  /** Where it is stored. Rises along the dialogue. */
  readonly position: number;
  /** The revision of the pair at which it last changed. */
  readonly written: number;
};

/** In characters of JSON. */
export const lengthOfMessage = remembered((message: ChatMessage) => JSON.stringify(message).length);

export const lengthOfLines = (lines: Line[]): number =>
  lines.reduce((sum, { message }) => sum + lengthOfMessage(message), 0);

/**
 * How much can be unread for one person, in characters of JSON: some ten thousand messages. Older ones count as read,
 * since servers read all unread messages with every state. Tests make it smaller.
 */
export const mostUnread = { length: 2_000_000 };

/** What an action has done to the dialogue: from one place on, some lines are replaced by others. */
export type DialogueChange = { start: number; removed: Line[]; added: Line[]; revision: number };

/** The lines of a dialogue that one query has read from the database. */
export type Excerpt = {
  lines: Line[];
  /** The positions at which there is no message any more. */
  gone: number[];
  /**
   * Ids and other names by which messages are looked for (`namesOf`). All messages that have one of these names are
   * among `lines`, or were known before.
   */
  names?: string[];
  /** Between these two positions, `lines` has every message of the dialogue. */
  stretch?: Stretch;
  /** If it is given, `lines` has only those messages of the stretch that a search for this text may find. */
  query?: string;
};

export type Stretch = [from: number, to: number];

export const FOR_EVER = Number.MAX_SAFE_INTEGER;

export const EVERYTHING: Stretch = [Number.NEGATIVE_INFINITY, Number.POSITIVE_INFINITY];

/**
 * The version of a message that somebody has seen. Phones choose the ids: for the id "constructor", `marks[id]` alone
 * would return a function that every object has.
 */
export const seenVersion = (marks: ReadMarks, { id }: ChatMessage): string | undefined =>
  Object.hasOwn(marks, id) ? marks[id] : undefined;

/**
 * The dialogue of a pair as the server keeps it in memory: of a long one only a part. It is changed in place, since
 * copying a long list with every action would be slow.
 */
export class Dialogue {
  readonly lines: Line[] = [];
  /** Those that are shown at all: of several messages about one event only the one that tells most. */
  readonly shown: Line[] = [];
  /** By person: what they may not have seen yet. */
  readonly unread: Record<Person, Line[]> = { me: [], partner: [] };

  /** The shown lines about activities: their sessions, and invitations to them. See `isActivity`. */
  readonly activities: Line[] = [];
  /** Rises with each change of `activities`. By this number `activityRefs` knows when to work out its result anew. */
  activityChanges = 0;
  readonly pinned: Line[] = [];
  /**
   * Pinned messages, and those that still wait for something, such as an open invitation. They are always read from the
   * database, however old they are.
   */
  readonly kept: Line[] = [];

  private readonly byId = new Map<string, Line>();
  /** By event, such as a game (see `dialogueEventKey`): all messages about it. Only one of them is shown. */
  private readonly events = new Map<string, Line[]>();

  /**
   * By this, the list that `messages` gave last asks for more messages. Older lists have another source, so `changeTo`
   * refuses them.
   */
  private source?: DialogueSource;
  private readonly named = new Set<string>();
  /**
   * By search text: ranges of positions in which every line was read that a search for this text may find. With the
   * text "", every line was read.
   */
  private readonly stretches = new Map<string, Stretch[]>();

  /**
   * The length of all names and search texts that are remembered here, in characters. It counts as used memory, since
   * phones may ask for ids and search texts of any length.
   */
  asked = 0;

  /** By message: whether the search of the present request finds it. Emptied when the request has been answered. */
  readonly found = new Map<ChatMessage, boolean>();

  /** The revision of the pair at which its dialogue last changed, also by a deletion. */
  revision = 0;

  // --- Which part of the dialogue has been read

  get isWhole(): boolean {
    return this.reach(Number.POSITIVE_INFINITY, -1) === Number.NEGATIVE_INFINITY;
  }

  /** The messages for a state: all of them, or a part that asks for more when it is needed. */
  get messages(): ChatMessage[] {
    const held = this.lines.map(({ message }) => message);
    if (this.isWhole) return held;
    this.source = {
      needNamed: (names) => this.needNamed(names),
      needNewest: (count) => this.needNewest(count),
      needAll: () => need({ dialogue: true }),
    };
    return partOfDialogue(held, this.source);
  }

  needNamed(names: string[]): void {
    const unknown = this.unknownOf(names);
    if (unknown.length > 0) need({ names: unknown });
  }

  /** Those of these names for which the database hasn't been asked yet. */
  unknownOf(names: string[]): string[] {
    return this.isWhole ? [] : names.filter((name) => !this.named.has(name));
  }

  private needNewest(count: number): void {
    const here = this.reach(Number.POSITIVE_INFINITY, -1);
    const isLacking = this.lines.length < count || (this.lines.at(-count)?.position ?? 0) < here;
    if (isLacking && Number.isFinite(here)) need({ beside: { position: here, step: -1 } });
  }

  /**
   * The position up to which all messages were read, going forwards (`step` 1) or back (-1) from `position`. With a
   * `query`, only the messages count that a search for it may find.
   */
  readonly reach = (position: number, step: 1 | -1, query = ''): number => {
    const stretches = [...(this.stretches.get('') ?? []), ...(this.stretches.get(query) ?? [])];
    for (let reached = position; ; ) {
      const ends = stretches.flatMap(([from, to]) =>
        from <= reached && reached <= to ? (step > 0 ? to : from) : [],
      );
      const next = step > 0 ? Math.max(reached, ...ends) : Math.min(reached, ...ends);
      if (next === reached) return reached;
      reached = next;
    }
  };

  /**
   * Brings the lines up to date with what was read from the database, where other servers may have changed or deleted
   * messages. Returns the ids of messages that are gone.
   */
  take({ lines, gone, names = [], stretch, query }: Excerpt, chatRead: PairState['chatRead']): string[] {
    const positions = new Set([...gone, ...lines.map(({ position }) => position)]);
    const known = new Map(
      this.lines.flatMap((line) => (positions.has(line.position) ? [[line.position, line]] : [])),
    );
    // A message that hasn't changed keeps its object, so that what was found out about it stays.
    const added = lines.filter(({ position, written, message }) => {
      const old = known.get(position);
      const same = old?.written === written && old.message.id === message.id;
      if (same) known.delete(position);
      return !same;
    });
    const removed = [...known.values()];
    if (removed.length > 0 || added.length > 0) {
      const old = new Set(removed);
      const all = [...this.lines.filter((line) => !old.has(line)), ...added];
      this.lines.splice(0, Number.POSITIVE_INFINITY);
      for (const line of all.sort((a, b) => a.position - b.position)) this.lines.push(line);
    }
    this.replace(removed, added, chatRead);
    for (const name of names) {
      if (!this.named.has(name)) this.asked += name.length;
      this.named.add(name);
    }
    this.asked += query?.length ?? 0;
    if (stretch) this.stretches.set(query ?? '', [...(this.stretches.get(query ?? '') ?? []), stretch]);
    return idsBeside(removed, added);
  }

  // --- Finding messages

  /** The place of a message in `shown`, or -1. */
  placeOf(id: string): number {
    const line = this.byId.get(id);
    if (!line) this.needNamed([id]);
    return line ? placeIn(this.shown, line) : -1;
  }

  /** Those of these messages that are shown, in the order of the dialogue. */
  linesOf(ids: string[]): Line[] {
    this.needNamed(ids.filter((id) => !this.byId.has(id)));
    const lines = [...new Set(ids)].flatMap((id) => this.byId.get(id) ?? []);
    return lines.filter((line) => placeIn(this.shown, line) >= 0).sort((a, b) => a.position - b.position);
  }

  // --- Changing the dialogue

  /** Finds out which messages a reducer has changed. All others are still the same objects. */
  changeTo(given: ChatMessage[], revision: number): DialogueChange {
    const source = sourceOf(given);
    // A reducer has put a new list in place of the loaded part. Storing it would delete all messages that weren't read,
    // so these have to be read first.
    if (!source && !this.isWhole) need({ dialogue: true });
    // This list was made before more messages were read from the database. These would now count as deleted.
    if (source && (this.isWhole || source !== this.source)) throw new Error('The part is an earlier one');
    const messages = heldMessages(given);
    const { lines } = this;
    const isSame = (place: number, next: number) => lines[place]?.message === messages[next];
    let start = 0;
    while (start < lines.length && start < messages.length && isSame(start, start)) start += 1;
    let end = lines.length;
    let next = messages.length;
    while (end > start && next > start && isSame(end - 1, next - 1)) {
      end -= 1;
      next -= 1;
    }

    const known = new Map(lines.slice(start, end).map((line) => [line.message.id, line]));
    const added: Line[] = [];
    let last = lines[start - 1]?.position ?? 0;
    const add = (message: ChatMessage, old: Line | undefined) => {
      // `last` is the position of the line before this one. A line with a higher position keeps it. Any other line, and
      // a new one, gets the position right after `last`.
      const stays = old && old.position > last;
      if (!stays && end < lines.length && !this.isWhole) need({ dialogue: true });
      const position = stays ? old.position : last + 1;
      const unchanged = old?.message === message;
      added.push(
        unchanged && old.position === position
          ? old
          : { message, position, written: unchanged ? old.written : revision },
      );
      last = position;
    };
    for (const message of messages.slice(start, next)) add(message, known.get(message.id));
    // When no position is left before the next lines, these move up as well.
    while (end < lines.length && (lines[end]?.position ?? 0) <= last) {
      const line = lines[end] as Line;
      add(line.message, line);
      end += 1;
    }
    const news = added.filter(({ message }) => !known.has(message.id));
    this.needNamed(news.flatMap(({ message }) => dialogueEventKey(message) ?? []));
    const removed = lines.slice(start, end);
    const changed = removed.length > 0 || added.length > 0;
    return { start, removed, added, revision: changed ? revision : this.revision };
  }

  /**
   * Answers a function that finds all lines about the same event as a given one, itself included, as they are after a
   * change.
   */
  rivalsAfter({ removed, added }: DialogueChange): (line: Line) => Line[] {
    const gone = new Set(removed);
    const come = new Map<string, Line[]>();
    for (const line of added) {
      const key = dialogueEventKey(line.message);
      if (key !== null) come.set(key, [...(come.get(key) ?? []), line]);
    }
    return ({ message }) => {
      const key = dialogueEventKey(message);
      if (key === null) return [];
      return [...(this.events.get(key) ?? []).filter((line) => !gone.has(line)), ...(come.get(key) ?? [])];
    };
  }

  /** To be called once the change is in the database. */
  apply({ start, removed, added, revision }: DialogueChange, chatRead: PairState['chatRead']): void {
    this.revision = revision;
    const behind = this.lines.splice(start).slice(removed.length);
    for (const line of added) this.lines.push(line);
    for (const line of behind) this.lines.push(line);
    this.replace(removed, added, chatRead);
  }

  private replace(removed: Line[], added: Line[], chatRead: PairState['chatRead']) {
    const rivals = new Set<Line[]>();
    const rivalsOf = ({ message }: Line): Line[] | null => {
      const key = dialogueEventKey(message);
      if (key === null) return null;
      const lines = this.events.get(key) ?? [];
      this.events.set(key, lines);
      rivals.add(lines);
      return lines;
    };
    for (const line of removed) {
      if (this.byId.get(line.message.id) === line) this.byId.delete(line.message.id);
      remove(this.kept, line);
      this.hide(line);
      const lines = rivalsOf(line);
      if (lines) remove(lines, line);
    }
    for (const line of added) {
      this.byId.set(line.message.id, line);
      if (isKept(line)) insert(this.kept, line);
      const lines = rivalsOf(line);
      if (lines) insert(lines, line);
      else if (dialogueMessages([line.message]).length > 0) this.show(line);
    }
    for (const lines of rivals) {
      const best = dialogueMessages(lines.map(({ message }) => message));
      for (const line of lines) {
        this.hide(line);
        if (best.includes(line.message)) this.show(line);
      }
    }
    for (const person of persons) {
      const isUnread = ({ message }: Line) =>
        seenVersion(chatRead[person], message) !== notificationVersion(message);
      this.unread[person] = this.unread[person].filter(isUnread);
    }
  }

  /** Marks each person's oldest unread messages as read, until the rest is no longer than `mostUnread`. */
  withOldestRead(chatRead: PairState['chatRead']): PairState['chatRead'] {
    const marksOf = (person: Person): ReadMarks => {
      const unread = this.unread[person];
      let length = lengthOfLines(unread);
      const read: Line[] = [];
      for (const line of unread) {
        if (length <= mostUnread.length) break;
        read.push(line);
        length -= lengthOfMessage(line.message);
      }
      if (read.length === 0) return chatRead[person];
      const versions = read.map(({ message }) => [message.id, notificationVersion(message)]);
      return withEntries(chatRead[person], Object.fromEntries(versions));
    };
    const [me, partner] = [marksOf('me'), marksOf('partner')];
    return me === chatRead.me && partner === chatRead.partner ? chatRead : { me, partner };
  }

  private show(line: Line) {
    const { message } = line;
    insert(this.shown, line);
    if (message.pinnedAt) insert(this.pinned, line);
    if (isActivity(message)) {
      insert(this.activities, line);
      this.activityChanges += 1;
    }
    for (const person of persons) {
      if (isNewsFor(message, person)) insert(this.unread[person], line);
    }
  }

  private hide(line: Line) {
    if (!remove(this.shown, line)) return;
    remove(this.pinned, line);
    if (remove(this.activities, line)) this.activityChanges += 1;
    for (const person of persons) remove(this.unread[person], line);
  }
}

/** The ids of the messages that are in `lines` but not in `others`. */
export function idsBeside(lines: Line[], others: Line[]): string[] {
  const ids = new Set(others.map(({ message }) => message.id));
  return lines.flatMap(({ message }) => (ids.has(message.id) ? [] : message.id));
}

/** Removes the marks of deleted messages: if one comes again with the same id, nobody has seen it yet. */
export function withoutMarks(chatRead: PairState['chatRead'], ids: string[]): PairState['chatRead'] {
  if (!ids.some((id) => persons.some((person) => Object.hasOwn(chatRead[person], id)))) return chatRead;
  const gone = new Set(ids);
  const kept = (marks: ReadMarks) =>
    Object.fromEntries(Object.entries(marks).filter(([id]) => !gone.has(id)));
  return { me: kept(chatRead.me), partner: kept(chatRead.partner) };
}

export function newDialogue(revision: number): Dialogue {
  const dialogue = new Dialogue();
  dialogue.take({ lines: [], gone: [], stretch: EVERYTHING }, { me: {}, partner: {} });
  dialogue.revision = revision;
  return dialogue;
}

/** In milliseconds: a little more than the 30 days for which `activityRefs` needs a message about an activity. */
const MONTH = 32 * 86_400_000;

/**
 * Until when a message is read together with the pair's state, even if many newer ones have come since. In milliseconds
 * since 1970; null if that isn't needed.
 */
export function wantedUntil(message: ChatMessage, chatRead: PairState['chatRead']): number | null {
  const isUnread = persons.some(
    (person) =>
      isNewsFor(message, person) && seenVersion(chatRead[person], message) !== notificationVersion(message),
  );
  if (message.pinnedAt || isUnsettled(message) || (isUnread && isDialogueEvent(message))) return FOR_EVER;
  return isActivity(message) ? untilMonthIsOver(message) : null;
}

function untilMonthIsOver({ systemEvent, createdAt = 0 }: ChatMessage): number {
  const until = Math.ceil((systemEvent?.updatedAt ?? createdAt) + MONTH);
  // A message may have any number as its time, also one that is too large for the column `wanted_until`.
  return Number.isSafeInteger(until) ? until : FOR_EVER;
}

/**
 * Whether a message is news for this person. Older messages about a mood have "system" as their sender, so
 * `projectMoodMessage` first puts in the person whose mood it is.
 */
const isNewsFor = (message: ChatMessage, person: Person): boolean =>
  incomingMessage(projectMoodMessage(message), person);

export const isKept = ({ message }: Line): boolean => Boolean(message.pinnedAt) || isUnsettled(message);

/**
 * Whether the line is read together with the pair's state even if many newer ones have come since: always if it
 * `isKept`, and for a month if it is about an activity.
 */
export const isReadAlways = (line: Line): boolean =>
  isKept(line) || (isActivity(line.message) && untilMonthIsOver(line.message) > Date.now());

/**
 * Whether the application itself has written this message about a session of an activity, or about an invitation to one
 * that isn't completed.
 */
const isActivity = ({ from, scenarioSessionId, invitation, forwardedFrom }: ChatMessage) =>
  from === 'system' &&
  !forwardedFrom &&
  Boolean(scenarioSessionId || (invitation && invitation.status !== 'completed'));

// --- Finding, adding and removing lines in a sorted list

/** Where a line with this position stands, or would stand, by a binary search. Nearly always that is the end. */
export function placeFor(list: Line[], position: number): number {
  let first = 0;
  let end = list.length;
  if (end === 0 || (list[end - 1]?.position ?? 0) < position) return end;
  while (first < end) {
    const middle = (first + end) >> 1;
    if ((list[middle]?.position ?? 0) < position) first = middle + 1;
    else end = middle;
  }
  return first;
}

function placeIn(list: Line[], line: Line): number {
  const place = placeFor(list, line.position);
  return list[place] === line ? place : -1;
}

function insert(list: Line[], line: Line) {
  list.splice(placeFor(list, line.position), 0, line);
}

function remove(list: Line[], line: Line): boolean {
  const place = placeIn(list, line);
  if (place < 0) return false;
  list.splice(place, 1);
  return true;
}
