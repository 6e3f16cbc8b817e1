/*
 * Runs the server in a child process and turns each errand into a function that returns a promise.
 * A question goes out with an id, and the answer that comes back with the same id settles the
 * promise. The exit of the child settles whatever is still open, so a test doesn't hang on a dead
 * process.
 */
import { fork } from 'node:child_process';
import { join } from 'node:path';
import type { Answer, Errands, Question } from './backEndProcess';

export type BackEnd = Errands & { close: () => Promise<void> };

/**
 * Starts a back end without any accounts, in a process of its own. It can be asked at once, and answers when it is
 * up.
 */
export function startBackEnd(): BackEnd {
  // The child is a TypeScript file, which Node can load here because `tsx` is imported before it.
  const child = fork(join(__dirname, 'backEndProcess.ts'), {
    cwd: join(__dirname, '../..'),
    execArgv: ['--import', 'tsx'],
  });
  const ended = new Promise<void>((resolve) => child.once('exit', () => resolve()));
  const waiting = new Map<number, (answer: Answer) => void>();
  child.on('message', (answer: Answer) => waiting.get(answer.id)?.(answer));

  const ask =
    <Name extends keyof Errands>(errand: Name) =>
    (...values: Parameters<Errands[Name]>) =>
      new Promise<Awaited<ReturnType<Errands[Name]>>>((resolve, reject) => {
        const fail = (reason: string) => reject(new Error(`The back end failed at "${errand}". ${reason}`));
        // Entries are never taken out of the map, so its size is a fresh id: 0 for the first
        // question, 1 for the second. Deleting answered ones would give an id out twice.
        const id = waiting.size;
        waiting.set(id, ({ value, failure }) => (failure ? fail(failure) : resolve(value as never)));
        // This also rejects a question that is asked after the exit. For one that has been
        // answered it does nothing, since a promise settles only once.
        ended.then(() => fail('Its process has ended.'));
        child.send({ id, errand, values } satisfies Question, (error) => error && fail(error.message));
      });

  return {
    url: ask('url'),
    mailedCode: ask('mailedCode'),
    newPair: ask('newPair'),
    partnerJoins: ask('partnerJoins'),
    partnerInvites: ask('partnerInvites'),
    chooseOnGoogle: ask('chooseOnGoogle'),
    partnerSends: ask('partnerSends'),
    sheSends: ask('sheSends'),
    assignTask: ask('assignTask'),
    async close() {
      // The disconnect is the child's signal to close its server and exit. If the child has ended
      // already, there is no channel to close and `ended` lets this return at once.
      if (child.connected) child.disconnect();
      await ended;
    },
  };
}
