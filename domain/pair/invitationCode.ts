/** Without 0, 1, I and O, which are easily taken for one another. */
export const invitationAlphabet = '23456789ABCDEFGHJKLMNPQRSTUVWXYZ';

/** Stands in the place of the end date when an invitation has no end. */
export const invitationNeverExpires = 'infinity';

/** Seven days. */
export const invitationLifetime = 604_800_000;

/** Letters of a Russian keyboard that look like those of a code. */
const lookalikes = new Map(
  [...'АВЕКМНРСТУХЗ'].map((letter, index) => [letter, 'ABEKMHPCTYX3'.charAt(index)]),
);

const written = (text: string) =>
  [...text.replace(/[\s·-]/g, '').toUpperCase()].map((letter) => lookalikes.get(letter) ?? letter).join('');

/**
 * The code in what somebody has typed, or in what they were sent: a link, or a whole message with one. It may still be a
 * wrong one.
 */
export function invitationCode(input: string): string {
  const text = input.trim();
  const [, linked] = /[?&]code=([^&#\s]*)/i.exec(text) ?? [];
  if (linked !== undefined) return written(linked);
  const [, named] = /код(?:\s+\S+)?:\s*(\S+)/i.exec(text) ?? [];
  if (named !== undefined) return written(named);
  return text.includes('://') ? '' : written(text);
}

/** Earlier codes had twelve hexadecimal digits. */
export function validInvitationCode(code: string): boolean {
  return /^(?:[2-9A-HJ-NP-Z]{6}|[\dA-F]{12})$/.test(code);
}
