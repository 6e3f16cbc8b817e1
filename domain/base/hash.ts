/**
 * The 32-bit FNV-1a hash. What it decides must come out the same on both phones and on the server, in every
 * version. So `hashUnits` and `hashCharacters` must always return the same number for the same text.
 */
const start = 2166136261;
const step = (hash: number, unit: number) => Math.imul(hash ^ unit, 16777619);

/** The hash over all UTF-16 units of the text. To go on with another text, pass the result so far as `hash`. */
export function hashUnits(text: string, hash: number = start): number {
  let result = hash;
  for (let index = 0; index < text.length; index += 1) result = step(result, text.charCodeAt(index));
  return result >>> 0;
}

/** The hash over the characters. Of one outside the basic plane, such as an emoji, only the first unit counts. */
export function hashCharacters(text: string, hash: number = start): number {
  let result = hash;
  for (const character of text) result = step(result, character.charCodeAt(0));
  return result >>> 0;
}

/**
 * A deterministic id for what a reducer creates. It looks like the random ids made on a device, but follows from the
 * action: the same action is reduced on both phones, on the server and again after every reconnection, and
 * later actions name the record by its id.
 *
 * @param subject all that tells this record from others made at the same time
 */
export function derivedId(time: number, subject: readonly (string | number)[], length = 5): string {
  const characters = hashUnits(JSON.stringify(subject)) % 36 ** length;
  return `${time}-${characters.toString(36).padStart(length, '0')}`;
}
