/*
 * Checks with real shell commands how `run` ends programs and reports failures.
 */
import { run } from './run';

const never = new AbortController().signal;

// A survivor would hold the output open, and `run` would wait for it far beyond the limit of a test.

test('nothing that a program has started outlives it', async () => {
  // The shell ends right after `echo`, while its `sleep` still holds the output.
  const { ok, output } = await run(['sh', '-c', 'sleep 1000 & echo done'], { signal: never, quiet: true });
  expect({ ok, output }).toEqual({ ok: true, output: 'done\n' });
});

test('an aborted program ends with its descendants and counts as failed', async () => {
  // Both sleeps are still running after 200 ms, one of them in the background.
  const stop = AbortSignal.timeout(200);
  const { ok } = await run(['sh', '-c', 'sleep 1000 & sleep 1000'], { signal: stop, quiet: true });
  expect(ok).toBe(false);
});

test('a program may take its time while it prints, and is ended when it hangs', async () => {
  // Nine pauses of 0.4 s make 3.6 s, more than the 3 s of allowed silence. All nine numbers appear
  // only if each line renews the limit.
  const slow = 'for i in 1 2 3 4 5 6 7 8 9; do sleep 0.4; echo $i; done; sleep 1000';
  const { ok, output } = await run(['sh', '-c', slow], { signal: never, quiet: true, longestSilence: 3000 });
  expect(ok).toBe(false);
  expect(output).toMatch(/^1\n.*9\n\nEnded/s);
});

test('a program that is not there is a failure, not a crash', async () => {
  const { ok, output } = await run(['no-such-program'], { signal: never, quiet: true });
  expect(ok).toBe(false);
  expect(output).toContain('no-such-program');
});
