import { spawn } from 'node:child_process';
import { renewLimit, timeLimit } from '@/cloud/client/timeLimit';

export type Outcome = { ok: boolean; output: string };

type Options = {
  /** Ends the program and everything that it has started. */
  signal: AbortSignal;
  /** Collects what the program prints, in place of showing it at once. */
  quiet?: boolean;
  /** A quiet program that has printed nothing for so many milliseconds is ended, since it probably hangs. */
  longestSilence?: number;
};

/** Runs a program to its end, and leaves none of its descendants behind. */
export function run(command: string[], { signal, quiet = false, longestSilence }: Options): Promise<Outcome> {
  const [program = '', ...args] = command;
  const show = quiet ? 'pipe' : 'inherit';
  // A process group of its own, so that one signal reaches the program and everything that it has started.
  const child = spawn(program, args, { detached: true, stdio: ['ignore', show, show] });
  const end = (name: NodeJS.Signals) => {
    try {
      if (child.pid) process.kill(-child.pid, name);
    } catch {
      // All processes of the group have ended already.
    }
  };

  let patience: ReturnType<typeof setTimeout> | undefined;
  const stop = () => {
    end('SIGTERM');
    patience = setTimeout(() => end('SIGKILL'), 5000);
  };

  let output = '';
  const silence = longestSilence ? timeLimit(longestSilence) : undefined;
  silence?.signal.addEventListener('abort', () => {
    output += `\nEnded: it had printed nothing for ${Number(longestSilence) / 60_000} minutes.\n`;
    stop();
  });
  for (const stream of [child.stdout, child.stderr]) {
    stream?.setEncoding('utf8').on('data', (text: string) => {
      output += text;
      renewLimit(silence?.signal);
    });
  }

  if (signal.aborted) stop();
  else signal.addEventListener('abort', stop);

  return new Promise((resolve) => {
    const finish = (ok: boolean) => {
      silence?.clear();
      clearTimeout(patience);
      signal.removeEventListener('abort', stop);
      resolve({ ok, output });
    };
    child.once('error', (error) => {
      output += `${error.message}\n`;
      finish(false);
    });
    child.once('exit', () => end('SIGKILL'));
    child.once('close', (code) => finish(code === 0));
  });
}
