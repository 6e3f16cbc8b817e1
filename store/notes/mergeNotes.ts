import type { Every, Person } from '@/domain/base/common';
import type { EditedIn } from '@/domain/base/edits';
import { hashUnits } from '@/domain/base/hash';
import { sameContent } from '@/domain/base/sameContent';
import { isFlag, isRecord, isText, oneOf } from '@/domain/base/shapes';
import type {
  Note,
  NoteBase,
  NoteBaseLine,
  NoteCheckNode,
  NoteImage,
  NoteLink,
  NoteNode,
  NoteRun,
  NoteTextNode,
  NoteVersion,
} from '@/domain/records/notes';
import type { noteFields } from '@/domain/records/writtenFields';
import { soundFields } from '@/store/restoreRecords';
import {
  cleanRuns,
  documentNote,
  hasRuns,
  legacyNodes,
  lineText,
  NOTE_NODE_LIMIT,
  titleOf,
} from './noteDocument';

/**
 * Two people write in one note, and this is its three-way merge. Lines keep their ids while they are edited, so what each
 * has changed since the version that both know can be told line by line. The editor's page, both phones and the server run
 * the same code.
 */

export const noteVersion = (note: Note): NoteVersion => ({ title: note.title, nodes: legacyNodes(note) });

export function noteBase(note: Note): NoteBase {
  const { title, visibility, writtenAt } = note;
  return {
    title,
    ...(visibility && { visibility }),
    lines: legacyNodes(note).map(baseLine),
    ...(writtenAt && { writtenAt }),
  };
}

function baseLine(node: NoteNode): NoteBaseLine {
  const { id, type } = node;
  if (type === 'link') return { id, type };
  if (type === 'image') return { id, type, caption: node.caption };
  return { id, type, runs: node.runs, ...(type === 'check' && { done: node.done }) };
}

/** Reads the version of a note that a person began to edit. Undefined if there is none: old phones don't send it. */
export function readNoteBase(value: unknown): NoteBase | undefined {
  const { title, visibility, lines, writtenAt } = soundFields<NoteBase>(value, {
    title: isText,
    writtenAt: isRecord,
    visibility: oneOf('shared', 'private'),
    lines: Array.isArray,
  });
  if (title === undefined || !lines) return undefined;
  return { title, visibility, lines: lines.flatMap((line) => readLine(line) ?? []), writtenAt };
}

function readLine(value: unknown): NoteBaseLine | undefined {
  const { id, type, runs, done, caption } = soundFields<NoteBaseLine>(value, {
    id: isText,
    type: oneOf('paragraph', 'heading', 'check', 'image', 'link'),
    runs: Array.isArray,
    done: isFlag,
    caption: isText,
  });
  return id && type ? { id, type, runs: cleanRuns(runs), done, caption } : undefined;
}

/**
 * Gives the lines of a version the ids that they have in the lines of another one.
 *
 * When both people have changed the same line, the merge keeps both texts as two lines, and the second line gets a new
 * id with a "~". The phone of whoever wrote that line still has it under the old id. So before two versions are
 * compared, such lines are matched by their texts and ids.
 *
 * @param added lines that the person has added
 */
export function inLinesOf(
  { lines }: Pick<NoteBase, 'lines'>,
  version: NoteVersion,
  added: readonly NoteNode[] = [],
): NoteVersion {
  const isCopy = ({ id }: { id: string }) => id.includes('~');
  const families = new Set([...version.nodes, ...lines].filter(isCopy).map(({ id }) => rootOf(id)));
  if (families.size === 0) return version;
  const isMember = ({ id }: { id: string }) => families.has(rootOf(id));

  const known = new Map<NoteNode, string>();
  const textKey = (node: NoteNode) => JSON.stringify([node.id, lineText(node)]);
  const standing = new Set(added.map(textKey));
  const members = version.nodes.filter((node) => isMember(node) && !standing.has(textKey(node)));
  let free = lines.filter(isMember);
  const matches: ((id: string, text: string) => string)[] = [
    (id, text) => JSON.stringify([id, text]),
    (_, text) => text,
    (id) => id,
    () => '',
  ];
  for (const match of matches) {
    // Grouped by what has to match, so that with thousands of lines not each is compared with every other.
    const alike = new Map<string, NoteBaseLine[]>();
    const keyOf = (id: string, text: string) => `${rootOf(id)}~${match(id, text)}`;
    for (const line of [...free].reverse()) {
      const key = keyOf(line.id, textOf(line.runs ?? []));
      const others = alike.get(key);
      if (others) others.push(line);
      else alike.set(key, [line]);
    }
    const found = new Set<NoteBaseLine>();
    for (const node of members) {
      const line = known.has(node) ? undefined : alike.get(keyOf(node.id, lineText(node)))?.pop();
      if (!line) continue;
      known.set(node, line.id);
      found.add(line);
    }
    free = free.filter((line) => !found.has(line));
  }
  const taken = new Set(known.values());
  const idOf = (node: NoteNode) =>
    known.get(node) ?? (taken.has(node.id) ? copyId(node.id, lineText(node)) : node.id);
  if (members.every((node) => idOf(node) === node.id)) return version;
  return { ...version, nodes: version.nodes.map((node) => ({ ...node, id: idOf(node) })) };
}

/**
 * Merges two versions of a note. What only one of them has changed is taken from that one. If both have changed the
 * text of a line, both texts stay, `mine` first. A line that one has removed stays if the other has changed it.
 */
export function mergeNotes(base: NoteBase, mine: NoteVersion, stored: NoteVersion): NoteVersion {
  const before = new Map(base.lines.map((line) => [line.id, line]));
  const added = mine.nodes.filter(({ id }) => !before.has(id));
  const theirs = inLinesOf(base, stored, added);
  if (isUntouched(base, before, mine)) return theirs;
  if (isUntouched(base, before, theirs)) return mine;

  const own = new Set(mine.nodes.map(({ id }) => id));
  const others = new Map(theirs.nodes.map((node) => [node.id, node]));
  const written = mine.nodes.flatMap((node) => {
    const other = others.get(node.id);
    if (other) return mergeNodes(before.get(node.id), node, other);
    return isRemoved(before, node) ? [] : [node];
  });

  // Lines that the other one has added stay behind the line that they follow in `theirs`.
  const kept = new Set(written.map(({ id }) => id));
  const additions = new Map<string, NoteNode[]>();
  let latest: NoteNode[] = [];
  let waiting = latest;
  for (const node of theirs.nodes) {
    if (kept.has(node.id)) {
      latest = additions.get(node.id) ?? [];
      additions.set(node.id, latest);
    } else if (!own.has(node.id) && !isRemoved(before, node)) latest.push(node);
  }
  const merged = written.flatMap((node) => {
    // Where both have added lines at the same place, those of `mine` come first.
    if (!before.has(node.id) && !others.has(node.id)) return [node];
    const due = waiting;
    waiting = additions.get(node.id) ?? [];
    return [...due, node];
  });
  for (const node of waiting) merged.push(node);

  const title = mergeTitles(base.title, mine, theirs);
  const lost = title !== theirs.title && theirs.title !== base.title ? theirs.title.trim() : '';
  // If both have changed the title and that of `theirs` isn't taken, it becomes the first line, so that it isn't lost.
  // This isn't needed if some line says the same.
  if (lost && !merged.some((node) => lineText(node).trim() === lost)) {
    merged.unshift({ id: copyId('title', lost), type: 'paragraph', runs: [{ text: lost }] });
  }
  return { title, nodes: onceEach(merged) };
}

/**
 * Merges the partner's version into an earlier one from the writer's undo history. Lines that the merged note now has
 * from the partner are put into `earlier` first: otherwise the merge would keep both versions of them.
 */
export function mergeEarlier(
  base: NoteBase,
  earlier: NoteVersion,
  theirs: NoteVersion,
  merged: NoteVersion,
): NoteVersion {
  const before = new Map(base.lines.map((line) => [line.id, line]));
  const now = new Map(merged.nodes.map((node) => [node.id, node]));
  const theirOwn = inLinesOf(base, theirs).nodes.filter(
    (node) => isChanged(before.get(node.id), node) && sameContent(now.get(node.id), node),
  );
  const left = new Map(theirOwn.map((node) => [node.id, node]));
  const nodes = earlier.nodes.map((node) => left.get(node.id) ?? node);
  return inLinesOf({ lines: merged.nodes.map(baseLine) }, mergeNotes(base, { ...earlier, nodes }, theirs));
}

/** Gives the lines of the stored `note` the ids that they have in the editor. After a merge, these may differ. */
export function noteInLinesOf({ nodes }: NoteVersion, note: Note): Note {
  const version = noteVersion(note);
  const known = inLinesOf({ lines: nodes.map(baseLine) }, version);
  return known === version ? note : { ...note, document: known.nodes };
}

/** Whether the merged note would be too long, so that its end would be cut off. */
export function isTooMuchForOne(base: NoteBase, mine: NoteVersion, theirs: NoteVersion): boolean {
  const { length } = mergeNotes(base, mine, theirs).nodes;
  return length > Math.max(NOTE_NODE_LIMIT, mine.nodes.length, theirs.nodes.length);
}

/** Whether the note is still as it was when somebody began to change it. `base` is that version. */
export const isBegunOn = (base: NoteBase, note: Note): boolean =>
  isUntouched(base, new Map(base.lines.map((line) => [line.id, line])), inLinesOf(base, noteVersion(note)));

/** Whether the person may have saved the note after the version `base`. */
export const hasSavedSince = (person: Person, base: NoteBase, { writtenAt }: Note): boolean =>
  !writtenAt || writtenAt[person] !== base.writtenAt?.[person];

/** Whether somebody has written or added something after the version `base`. Ticks don't count. */
export function hasNewWords(base: NoteBase, note: Note): boolean {
  const { title, nodes } = inLinesOf(base, noteVersion(note));
  const before = new Map(base.lines.map((line) => [line.id, line]));
  const isNew = (node: NoteNode) => {
    const line = before.get(node.id);
    const text = (node.type === 'image' ? node.caption : lineText(node)).trim();
    if (!line) return text !== '' || !hasRuns(node);
    return text !== '' && text !== (line.caption ?? textOf(line.runs ?? [])).trim();
  };
  return (title !== base.title && title !== titleOf(nodes)) || nodes.some(isNew);
}

/**
 * If a text can't be kept in the note for which it was written, it becomes a second note. This is the id of that one. It
 * is made from the content, so that each device comes to the same one.
 */
export const apartId = ({ writtenAt: _, ...note }: Note): string =>
  copyId(note.id, JSON.stringify(noteBase(note)));

/** Whether `note` is such a second note, made for what couldn't go into the note with this id. */
export const isApartFrom = (id: string, note: Note): boolean =>
  note.id !== id && note.id.startsWith(`${rootOf(id)}~`);

/** The note as one person has written it, with what the other one has saved since they began. */
export function mergedNote(base: NoteBase, mine: Note, stored: Note): Note {
  const isKept = visibilityOf(mine) === visibilityOf(base);
  const { title, nodes } = mergeNotes(base, noteVersion(mine), noteVersion(stored));
  const head: Every<Pick<Note, EditedIn<typeof noteFields>>> = {
    title,
    color: mine.color,
    visibility: isKept ? stored.visibility : mine.visibility,
    collection: mine.collection,
  };
  return documentNote({ ...mine, ...head }, { title, nodes });
}

/** Older notes have no `visibility`. They are shared. */
const visibilityOf = ({ visibility = 'shared' }: Pick<Note, 'visibility'>) => visibility;

function isUntouched(base: NoteBase, before: Map<string, NoteBaseLine>, { title, nodes }: NoteVersion) {
  return (
    title === base.title &&
    nodes.length === base.lines.length &&
    nodes.every((node, index) => node.id === base.lines[index]?.id && !isChanged(before.get(node.id), node))
  );
}

/**
 * Whether the merge drops a line that only one version has. It does if the other version has removed the line, and this
 * one hasn't changed it.
 */
const isRemoved = (before: Map<string, NoteBaseLine>, node: NoteNode) =>
  before.has(node.id) && !isChanged(before.get(node.id), node);

function isChanged(before: NoteBaseLine | undefined, node: NoteNode): boolean {
  if (!before) return true;
  if (node.type === 'image') return node.caption !== before.caption;
  if (node.type === 'link') return false;
  if (node.type !== before.type || isDone(node) !== (before.done ?? false)) return true;
  return !sameRuns(node.runs, before.runs ?? []);
}

const changed = <Value>(before: Value, mine: Value, theirs: Value): Value =>
  mine === before ? theirs : mine;

/** If both have changed a text, `mine` counts, unless it is empty. */
function mergeText(before: string | undefined, mine: string, theirs: string): string {
  if (mine === before || theirs === before) return changed(before ?? '', mine, theirs);
  return mine.trim() ? mine : theirs;
}

/** A title that was only taken from the first line gives way to one that somebody has written. */
function mergeTitles(before: string, mine: NoteVersion, theirs: NoteVersion): string {
  const isNamed = ({ title, nodes }: NoteVersion) => title.trim() !== '' && title !== titleOf(nodes);
  const both = mine.title !== before && theirs.title !== before;
  if (both && isNamed(theirs) && !isNamed(mine)) return theirs.title;
  return mergeText(before, mine.title, theirs.title);
}

function mergeNodes(before: NoteBaseLine | undefined, mine: NoteNode, theirs: NoteNode): NoteNode[] {
  if (mine.type === 'image' && theirs.type === 'image') return [mergeImages(before, mine, theirs)];
  if (mine.type === 'link' && theirs.type === 'link') return [mergeLinks(mine, theirs)];
  return hasRuns(mine) && hasRuns(theirs) ? mergeLines(before, mine, theirs) : [mine];
}

type Line = NoteTextNode | NoteCheckNode;

function mergeLines(before: NoteBaseLine | undefined, mine: Line, theirs: Line): NoteNode[] {
  const old = before && textOf(before.runs ?? []);
  const [own, other] = [lineText(mine), lineText(theirs)];
  const text = mergeText(old, own, other);
  const styled = !before || !sameRuns(mine.runs, before.runs ?? []);
  const { runs } = own === other ? (styled ? mine : theirs) : text === own ? mine : theirs;
  const type = changed(before?.type, mine.type, theirs.type);
  const done = changed(before?.done ?? false, isDone(mine), isDone(theirs));
  const { id } = mine;
  const line =
    type === 'check'
      ? ({ id, type, runs, done } satisfies Every<NoteCheckNode>)
      : ({ id, type: type === 'heading' ? type : 'paragraph', runs } satisfies Every<NoteTextNode>);
  const merged = sameContent(line, mine) ? mine : line;
  const isLost = text !== other && other !== old && other.trim() !== '';
  return isLost ? [merged, { ...theirs, id: copyId(id, other) }] : [merged];
}

const isDone = (line: Line): boolean => line.type === 'check' && line.done;

function mergeImages(before: NoteBaseLine | undefined, mine: NoteImage, theirs: NoteImage): NoteImage {
  const one = mergeText(before?.caption, mine.caption, theirs.caption);
  const both = one !== theirs.caption && theirs.caption !== (before?.caption ?? '') && theirs.caption.trim();
  const caption = both ? `${one} / ${theirs.caption}` : one;
  const { id, type, uri, imageKey } = theirs;
  const merged: Every<NoteImage> = { id, type, caption, uri, imageKey };
  return sameContent(merged, mine) ? mine : merged;
}

/** People can't edit a link, so two versions differ only in the preview. `mine` counts if its preview is loaded. */
const mergeLinks = (mine: NoteLink, theirs: NoteLink): NoteLink =>
  mine.preview === 'ready' || sameContent(mine, theirs) ? mine : theirs;

/**
 * An id for a second line or note beside the one with `id`, such as the partner's version of a line that both have
 * changed. It is made from `text`, so that every device comes to the same one.
 */
const copyId = (id: string, text: string): string => `${rootOf(id)}~${hashUnits(text).toString(36)}`;

const rootOf = (id: string): string => id.split('~', 1)[0] ?? id;

function onceEach(nodes: NoteNode[]): NoteNode[] {
  const taken = new Set<string>();
  return nodes.filter(({ id }) => !taken.has(id) && taken.add(id));
}

const textOf = (runs: readonly NoteRun[]) => runs.map(({ text }) => text).join('');

/** Whether text and styles are the same, however they are cut into runs. */
function sameRuns(a: readonly NoteRun[], b: readonly NoteRun[]): boolean {
  return sameContent(joined(a), joined(b));
}

function joined(runs: readonly NoteRun[]): NoteRun[] {
  const result: NoteRun[] = [];
  for (const { text, ...marks } of runs) {
    const last = result[result.length - 1];
    if (last && sameContent({ ...last, text: '' }, { ...marks, text: '' })) last.text += text;
    else if (text) result.push({ text, ...marks });
  }
  return result;
}
