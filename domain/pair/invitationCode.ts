/** Without 0, 1, I and O, which are easily taken for one another. */
export const invitationAlphabet = '23456789ABCDEFGHJKLMNPQRSTUVWXYZ';

/** In place of the date on which an invitation ends. */
export const invitationNeverExpires = 'infinity';

/** Seven days. */
export const invitationLifetime = 604_800_000;

/** The code in what somebody has typed, or in the link that they were sent. It may still be a wrong one. */
export function invitationCode(input: string): string {
  return codeIn(input.trim())
    .replace(/[\s·-]/g, '')
    .toUpperCase();
}

function codeIn(text: string): string {
  if (!text.includes('://')) return text;
  try {
    return new URL(text).searchParams.get('code') ?? '';
  } catch {
    return '';
  }
}

/** Earlier codes had twelve hexadecimal digits. */
export function validInvitationCode(code: string): boolean {
  return /^(?:[2-9A-HJ-NP-Z]{6}|[\dA-F]{12})$/.test(code);
}
