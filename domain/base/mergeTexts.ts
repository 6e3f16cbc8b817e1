/** The lines of the earlier text from `start` to `end` have become `lines`. */
type Change = { start: number; end: number; lines: string[] };

function changesBetween(before: string[], after: string[]): Change[] {
  const changes: Change[] = [];
  let [start, from] = [0, 0];
  for (const [line, other] of [...sharedLines(before, after), [before.length, after.length] as const]) {
    let [end, to] = [line, other];
    while (start < end && from < to && before[start] === after[from]) [start, from] = [start + 1, from + 1];
    while (start < end && from < to && before[end - 1] === after[to - 1]) [end, to] = [end - 1, to - 1];
    if (start < end || from < to) changes.push({ start, end, lines: after.slice(from, to) });
    [start, from] = [line + 1, other + 1];
  }
  return changes;
}

/**
 * The lines that stand exactly once in each text, and in the same order: for each line its places in `before` and in
 * `after`. All changes lie between these lines.
 */
function sharedLines(before: string[], after: string[]): (readonly [number, number])[] {
  const places = singleLines(after);
  const shared: (readonly [number, number])[] = [];
  let last = -1;
  for (const [line, place] of singleLines(before)) {
    const other = places.get(line) ?? -1;
    if (other <= last) continue;
    shared.push([place, other]);
    last = other;
  }
  return shared;
}

function singleLines(text: string[]): Map<string, number> {
  const places = new Map(text.map((line, place) => [line, place]));
  for (const [place, line] of text.entries()) if (places.get(line) !== place) places.delete(line);
  return places;
}

/** The part of the earlier text from `start` to `end`, with these changes in it. */
function changed(before: string[], changes: Change[], start: number, end: number): string[] {
  const parts: string[][] = [];
  let done = start;
  for (const change of changes) {
    parts.push(before.slice(done, change.start), change.lines);
    done = change.end;
  }
  return [...parts, before.slice(done, end)].flat();
}

/**
 * Merges two texts that two people have made from `before`, line by line. The result has the changes of both. Where
 * they have changed the same lines, those of `mine` stand first, and the new ones of `theirs` follow. If `theirs`
 * already has all changes of `mine`, the result is `theirs`.
 */
export function mergeTexts(before: string, mine: string, theirs: string): string {
  if (mine === before) return theirs;
  if (theirs === before) return mine;
  const [old, own, other] = [before.split('\n'), mine.split('\n'), theirs.split('\n')] as const;
  const my = changesBetween(old, own);
  const added = my.flatMap(({ lines }) => lines);
  const replaced = my.flatMap(({ start, end }) => old.slice(start, end));
  if (holds(other, added, replaced)) return theirs;

  /** Changes of the same lines belong together. */
  const groups: Change[][] = [];
  let reached = 0;
  const all = [...my, ...changesBetween(old, other)].sort((a, b) => a.start - b.start || a.end - b.end);
  for (const change of all) {
    const group = change.start < reached ? groups[groups.length - 1] : undefined;
    if (group) group.push(change);
    else groups.push([change]);
    reached = Math.max(reached, change.end);
  }

  const isMine = new Set(my);
  const merged: string[][] = [];
  let done = 0;
  for (const group of groups) {
    const start = group[0]?.start ?? done;
    const end = group.reduce((latest, change) => Math.max(latest, change.end), start);
    const [mineHere = [], theirsHere = []] = [true, false].map((whose) =>
      group.filter((change) => isMine.has(change) === whose),
    );
    const first = changed(old, mineHere.length > 0 ? mineHere : theirsHere, start, end);
    merged.push(old.slice(done, start), first);
    if (mineHere.length > 0 && theirsHere.length > 0) {
      const known = new Set([...old.slice(start, end), ...first]);
      merged.push(changed(old, theirsHere, start, end).filter((line) => line.trim() && !known.has(line)));
    }
    done = end;
  }
  return [...merged, old.slice(done)].flat().join('\n');
}

/** Whether a text has all of `lines` already, and none of the lines that they have `replaced`. */
function holds(text: string[], lines: string[], replaced: string[]): boolean {
  const standing = new Set(text);
  const kept = new Set(lines);
  const isGone = (line: string) => !line.trim() || kept.has(line) || !standing.has(line);
  return lines.every((line) => !line.trim() || standing.has(line)) && replaced.every(isGone);
}
