import type { Logger } from 'playwright-core';
import { renewLimit, timeLimit } from '@/cloud/client/timeLimit';

/** Only what needs the phone to show something. A journey that hangs may still press keys, and look again and again. */
const step =
  /^<= (?:locator\.(?:click|dblclick|tap|fill|hover|press|waitFor)|page\.(?:goto|reload)) succeeded/;

/** Follows the steps that a journey takes on its phones. `hangs` rejects once it has taken none for so many minutes. */
export function watchProgress(minutes: number) {
  const limit = timeLimit(minutes * 60_000);
  let last = new Error('None was made');
  const logger: Logger = {
    isEnabled: (name) => name === 'api',
    log(_name, _severity, message) {
      // A route answers a phone, which may ask at any time.
      const [, call] = /^=> (?!route)(\S+)/.exec(`${message}`) ?? [];
      if (call) last = calledHere(call);
      else if (step.test(`${message}`)) renewLimit(limit.signal);
    },
  };
  const hangs = new Promise<never>((_resolve, reject) => {
    limit.signal.addEventListener('abort', () => {
      const error = new Error(
        `The journey has taken no step for ${minutes} minutes. This was its last call:`,
      );
      error.stack = [error.message, last.message, ...ownLines(last)].join('\n');
      reject(error);
    });
  });
  return { logger, hangs, end: limit.clear };
}

function calledHere(name: string): Error {
  const { stackTraceLimit } = Error;
  // The browser library's own lines come first.
  Error.stackTraceLimit = 50;
  const error = new Error(name);
  Error.stackTraceLimit = stackTraceLimit;
  return error;
}

const ownLines = ({ stack = '' }: Error) =>
  stack.split('\n').filter((line) => /\.ts:/.test(line) && !line.includes(__filename));
