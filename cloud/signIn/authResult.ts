/** The sign-in service gives its failures back; here they are thrown, as they are. */
export async function orThrow<Result extends { error: unknown }>(work: Promise<Result>): Promise<Result> {
  const result = await work;
  if (result.error) throw result.error;
  return result;
}

export const cleanEmail = (email: string): string => email.trim().toLowerCase();

/**
 * The service mails no second code to an address within a minute: the first one is still good, and the person may
 * come back to the page where it is typed. (The same error with other words means that it mails nobody at all.)
 */
export const isOnItsWay = (error: { message: string } | null): boolean =>
  error !== null && /only request this after/.test(error.message);
