/**
 * The code in the last mail to this address; none before it has come.
 *
 * @param log what the server has written, in pieces of any length
 */
export function mailedCode(log: readonly string[], email: string): string | undefined {
  // Only what follows the address: one that was drawn by chance may look like a code itself.
  const [, ...mails] = log.join('').split(`Mail to ${email}:`);
  return mails.at(-1)?.match(/\b\d{8}\b/)?.[0];
}
