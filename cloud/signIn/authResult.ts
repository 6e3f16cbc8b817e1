import type { AuthError } from '@supabase/supabase-js';

/** The auth client answers with its errors instead of throwing them. This throws them. */
export async function orThrow<Result extends { error: unknown }>(work: Promise<Result>): Promise<Result> {
  const result = await work;
  if (result.error) throw result.error;
  return result;
}

export const cleanEmail = (email: string): string => email.trim().toLowerCase();

/**
 * Whether no code was mailed only because the last one went to this address less than a minute ago. The person can
 * still use that one. Only the error's text tells this: other refusals have the same code.
 */
export const isOnItsWay = (error: AuthError | null): boolean =>
  error !== null && /only request this after/.test(error.message);

/** The error for the person when no code was mailed. A 5xx status means that the mail failed. */
export const mailFailure = (error: AuthError): Error =>
  (error.status ?? 0) >= 500 ? new Error('MAIL_FAILED') : error;

/** Asks for a code by mail. Answers false when no new one is sent, since the last one has only just been mailed. */
export async function askForMail(request: Promise<{ error: AuthError | null }>): Promise<boolean> {
  const { error } = await request;
  if (!error) return true;
  if (isOnItsWay(error)) return false;
  throw mailFailure(error);
}
