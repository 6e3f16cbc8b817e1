/** The lines of the earlier text from `start` to `end` have become `lines`. */
type Change = { start: number; end: number; lines: string[] };

/** From the first line that differs to the last one. */
function changeBetween(before: string[], after: string[]): Change {
  const shorter = Math.min(before.length, after.length);
  let start = 0;
  while (start < shorter && before[start] === after[start]) start += 1;
  let same = 0;
  while (same < shorter - start && before.at(-1 - same) === after.at(-1 - same)) same += 1;
  return { start, end: before.length - same, lines: after.slice(start, after.length - same) };
}

/**
 * A text that two people have written on since `before`, line by line: what both have added stands there, `mine` first, and
 * the old lines only once. Where they have changed the same lines, mine replace the old ones, and the other's follow. To
 * merge the same once more changes nothing.
 */
export function mergeTexts(before: string, mine: string, theirs: string): string {
  if (mine === before) return theirs;
  if (theirs === before) return mine;
  const [old, own, other] = [before.split('\n'), mine.split('\n'), theirs.split('\n')] as const;
  const my = changeBetween(old, own);
  const their = changeBetween(old, other);
  if (holds(other, my.lines, old.slice(my.start, my.end))) return theirs;

  const start = Math.min(my.start, their.start);
  const end = Math.max(my.end, their.end);
  const part = (change: Change) => [
    ...old.slice(start, change.start),
    ...change.lines,
    ...old.slice(change.end, end),
  ];
  const merged = () => {
    if (my.end <= their.start) return [...my.lines, ...old.slice(my.end, their.start), ...their.lines];
    if (their.end <= my.start) return [...their.lines, ...old.slice(their.end, my.start), ...my.lines];
    const known = new Set([...old.slice(start, end), ...part(my)]);
    return [...part(my), ...part(their).filter((line) => line.trim() && !known.has(line))];
  };
  return [...old.slice(0, start), ...merged(), ...old.slice(end)].join('\n');
}

/** Whether a text has these lines in place of those. */
function holds(text: string[], lines: string[], replaced: string[]): boolean {
  const standing = new Set(text);
  const kept = new Set(lines);
  const isGone = (line: string) => !line.trim() || kept.has(line) || !standing.has(line);
  return lines.every((line) => !line.trim() || standing.has(line)) && replaced.every(isGone);
}
