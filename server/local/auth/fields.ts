import type { Context } from 'hono';
import { type Body, readBody } from '@/server/functions/requestBody';
import { malformed, SignInProblem } from './problems';

const LONGEST_BODY = 64 * 1024;
const SHORTEST_PASSWORD = 8;
/** In bytes, which is some 36 Cyrillic letters. */
const LONGEST_PASSWORD = 72;

/** Something, "@", and something with a dot inside. Only ASCII characters are allowed. */
const address = /^[\w.!#$%&'*+/=?^`{|}~-]+@[a-z\d-]+(\.[a-z\d-]+)+$/;

export const bodyOf = (c: Context): Promise<Body> => readBody(c.req.raw, LONGEST_BODY);

export function textIn(body: Body, field: string): string {
  const value = body[field];
  if (typeof value !== 'string') throw malformed(`"${field}" must be a text`);
  return value;
}

/** The address as it is kept, or null when it cannot be one. */
export function readEmail(text: string): string | null {
  const email = text.trim().toLowerCase();
  return email.length <= 254 && address.test(email) ? email : null;
}

export function emailIn(body: Body): string {
  const email = readEmail(textIn(body, 'email'));
  if (!email) throw malformed('Unable to validate email address: invalid format');
  return email;
}

export function newPasswordIn(body: Body): string {
  const password = textIn(body, 'password');
  if (Buffer.byteLength(password) > LONGEST_PASSWORD) {
    throw malformed(`Password cannot be longer than ${LONGEST_PASSWORD} characters`);
  }
  if (password.length >= SHORTEST_PASSWORD && password.trim()) return password;
  throw new SignInProblem(422, 'weak_password', `A password has at least ${SHORTEST_PASSWORD} characters`);
}
