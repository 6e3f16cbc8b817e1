import type { Mail } from '@/server/functions/services';

/** Nothing is sent from a developer's machine: the log is everybody's letter box. */
export function printMail(log: (text: string) => void): (mail: Mail) => Promise<void> {
  return async ({ to, subject, text }) => {
    log(`\nMail to ${to}: ${subject}\n\n${text.replace(/^(?=.)/gm, '  ')}\n`);
  };
}
