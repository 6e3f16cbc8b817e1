/** The sign-in service gives its failures back; here they are thrown, as they are. */
export async function orThrow<Result extends { error: unknown }>(work: Promise<Result>): Promise<Result> {
  const result = await work;
  if (result.error) throw result.error;
  return result;
}

export const cleanEmail = (email: string): string => email.trim().toLowerCase();
