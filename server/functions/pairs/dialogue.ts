import { dialogueEventKey, dialogueMessages, notificationVersion } from '@/domain/dialogue/dialogueEvents';
import type { ChatMessage, ReadMarks } from '@/domain/records/dialogue';
import type { PairState, Person } from '@/domain/records/pairState';
import { isMoodMessage } from '@/store/dialogue/messageTexts';

/** A message with what the server has to know about it. */
export type Line = {
  readonly message: ChatMessage;
  /** Where it is stored. Rises along the dialogue. */
  readonly position: number;
  /** The revision of the pair at which it last changed. */
  readonly written: number;
};

/** What an action has done to the dialogue: from one place on, some lines are replaced by others. */
export type DialogueChange = { start: number; removed: Line[]; added: Line[]; revision: number };

const people: Person[] = ['me', 'partner'];

/** The version of a message that somebody has seen. Phones make up ids, and one may be "constructor". */
export const seenVersion = (marks: ReadMarks, { id }: ChatMessage): string | undefined =>
  Object.hasOwn(marks, id) ? marks[id] : undefined;

/**
 * The dialogue of a pair as the server keeps it in memory. It may have many thousands of messages and gets one
 * more with nearly every action. So this is the one record that is changed in place: even copying a list of
 * this length takes longer than all the rest of an action.
 */
export class Dialogue {
  readonly lines: Line[] = [];
  /** Those that are shown at all: of several about one event only the one that knows most. */
  readonly shown: Line[] = [];
  /** By person: what they may not have seen yet. */
  readonly unread: Record<Person, Line[]> = { me: [], partner: [] };

  /** Lines that compete for their place, by event. */
  private readonly events = new Map<string, Line[]>();
  private marked: { activities: Line[]; pinned: Line[] } | null = null;

  constructor(
    lines: Line[],
    chatRead: PairState['chatRead'],
    /** The revision of the last change of all, deletions included. */
    public revision: number,
  ) {
    this.apply({ start: 0, removed: [], added: lines, revision }, chatRead);
  }

  /** Finds out what the reducer has done. It replaces only what it changes, so identity tells. */
  changeTo(messages: ChatMessage[], revision: number): DialogueChange {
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
      // Who is new, or comes too early for the old position, is put right behind the last one.
      const position = old && old.position > last ? old.position : last + 1;
      const unchanged = old?.message === message;
      added.push(
        unchanged && old.position === position
          ? old
          : { message, position, written: unchanged ? old.written : revision },
      );
      last = position;
    };
    for (const message of messages.slice(start, next)) add(message, known.get(message.id));
    // Those behind make room when there was none between their neighbours.
    while (end < lines.length && (lines[end]?.position ?? 0) <= last) {
      const line = lines[end] as Line;
      add(line.message, line);
      end += 1;
    }
    const removed = lines.slice(start, end);
    const changed = removed.length > 0 || added.length > 0;
    return { start, removed, added, revision: changed ? revision : this.revision };
  }

  /** Takes over a change once it is stored. */
  apply({ start, removed, added, revision }: DialogueChange, chatRead: PairState['chatRead']): void {
    this.revision = revision;
    const behind = this.lines.splice(start).slice(removed.length);
    for (const line of added) this.lines.push(line);
    for (const line of behind) this.lines.push(line);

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
      this.hide(line);
      const lines = rivalsOf(line);
      if (lines) remove(lines, line);
    }
    for (const line of added) {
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
    for (const person of people) {
      const isUnread = ({ message }: Line) =>
        seenVersion(chatRead[person], message) !== notificationVersion(message);
      this.unread[person] = this.unread[person].filter(isUnread);
    }
  }

  /** Messages that cards of activities go by. */
  get activities(): Line[] {
    return this.findMarked().activities;
  }

  get pinned(): Line[] {
    return this.findMarked().pinned;
  }

  private findMarked() {
    this.marked ??= {
      activities: this.shown.filter(({ message }) => isActivity(message)),
      pinned: this.shown.filter(({ message }) => message.pinnedAt),
    };
    return this.marked;
  }

  private show(line: Line) {
    const { message } = line;
    insert(this.shown, line);
    if (isActivity(message) || message.pinnedAt) this.marked = null;
    for (const person of people) {
      // Whose a mood is, its message tells only when it is shown.
      if (message.from !== person || isMoodMessage(message)) insert(this.unread[person], line);
    }
  }

  private hide(line: Line) {
    if (!remove(this.shown, line)) return;
    if (isActivity(line.message) || line.message.pinnedAt) this.marked = null;
    for (const person of people) remove(this.unread[person], line);
  }
}

const isActivity = ({ scenarioSessionId, invitation, forwardedFrom }: ChatMessage) =>
  !forwardedFrom && Boolean(scenarioSessionId || (invitation && invitation.status !== 'completed'));

// --- Lists in the order of the dialogue

/** Where a line with this position stands, or would stand. Nearly always that is the end. */
function placeOf(list: Line[], position: number): number {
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

function insert(list: Line[], line: Line) {
  list.splice(placeOf(list, line.position), 0, line);
}

function remove(list: Line[], line: Line): boolean {
  const place = placeOf(list, line.position);
  if (list[place] !== line) return false;
  list.splice(place, 1);
  return true;
}
