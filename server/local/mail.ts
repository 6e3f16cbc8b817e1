export type Mail = { to: string; subject: string; text: string };
export type Mailer = { mail: (mail: Mail) => Promise<void> };

/** Nothing is sent from a developer's machine: mails are written to the log instead. */
export function printMail(log: (text: string) => void): Mailer['mail'] {
  return async ({ to, subject, text }) => {
    log(`\nMail to ${to}: ${subject}\n\n${text.replace(/^(?=.)/gm, '  ')}\n`);
  };
}
