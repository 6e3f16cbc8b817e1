const mark = crypto.randomUUID();
let met: string[][] = [];

class StoredJson {
  constructor(private readonly pieces: string[]) {}

  toJSON(): string {
    return `${mark}${met.push(this.pieces) - 1}"`;
  }
}

/**
 * JSON that an answer takes over exactly as it is stored, without parsing it. It stands in place of the value, whose
 * fields can't be read any more.
 *
 * @param pieces of one text
 */
export const storedJson = <Value>(pieces: string[]): Value => new StoredJson(pieces) as Value;

/** The JSON of an answer, in pieces. Joining them would copy all that a pair has stored in years, which takes long. */
export function jsonOf(answer: object): string[] {
  met = [];
  const frame = JSON.stringify(answer);
  const stored = met;
  met = [];
  const pieces: string[] = [];
  let done = 0;
  for (const [place, texts] of stored.entries()) {
    // What `toJSON` has put here. It ends with a quote, which JSON escapes.
    const found = `"${mark}${place}\\""`;
    const start = frame.indexOf(found, done);
    pieces.push(frame.slice(done, start), ...texts);
    done = start + found.length;
  }
  pieces.push(frame.slice(done));
  return pieces;
}
