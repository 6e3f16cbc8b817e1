/** What may be sent to the server as an email address, a password or a code. Whether it is right, the server says. */

export function emailValid(text: string): boolean {
  return /^[^\s@]+@[^\s@][^\s@.]*\.[^\s@]+$/.test(text.trim());
}

/** For an account that exists: its password may be from before today's rules. */
export function onboardingPasswordValid(text: string): boolean {
  return /\S/.test(text);
}

export function newPasswordValid(text: string): boolean {
  return text.length >= 8 && onboardingPasswordValid(text);
}

/** The most digits that a mailed code can have. The field takes no more. */
export const LONGEST_CODE = 10;

export function codeValid(code: string): boolean {
  return /^\d{6,10}$/.test(code);
}
