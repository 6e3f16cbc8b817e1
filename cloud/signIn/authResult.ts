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
 * still use that one. (With another text, the same error code means that the service mails nobody for now.)
 */
export const isOnItsWay = (error: AuthError | null): boolean =>
  error !== null && /only request this after/.test(error.message);

/**
 * The error for the person when no code was mailed. With a 5xx reply the server says that the mail failed, but the auth
 * client drops its text.
 */
export const mailFailure = (error: AuthError): Error =>
  (error.status ?? 0) >= 500 ? new Error('MAIL_FAILED') : error;

/** Asks for a code by mail. Answers false when no new one is sent, since the last one has only just been mailed. */
export async function askForMail(request: Promise<{ error: AuthError | null }>): Promise<boolean> {
  const { error } = await request;
  if (!error) return true;
  if (isOnItsWay(error)) return false;
  throw mailFailure(error);
}
