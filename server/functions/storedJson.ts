const mark = crypto.randomUUID();
let met: string[] = [];

/**
 * JSON that an answer takes over as it is stored: reading years of it and writing them again would take long, and
 * much memory.
 */
export class StoredJson {
  constructor(private readonly text: string) {}

  toJSON(): string {
    return `${mark}${met.push(this.text) - 1}`;
  }
}

export function jsonOf(answer: object): string {
  met = [];
  const frame = JSON.stringify(answer);
  const texts = met;
  met = [];
  if (texts.length === 0) return frame;
  return frame
    .split(new RegExp(`"${mark}(\\d+)"`))
    .map((piece, place) => (place % 2 > 0 ? texts[Number(piece)] : piece))
    .join('');
}
