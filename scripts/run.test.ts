import { run } from './run';

const never = new AbortController().signal;

// A survivor would hold the output open, and `run` would wait for it far beyond the limit of a test.

test('nothing that a program has started outlives it', async () => {
  const { ok, output } = await run(['sh', '-c', 'sleep 1000 & echo done'], { signal: never, quiet: true });
  expect({ ok, output }).toEqual({ ok: true, output: 'done\n' });
});

test('an aborted program ends with its descendants and counts as failed', async () => {
  const stop = AbortSignal.timeout(200);
  const { ok } = await run(['sh', '-c', 'sleep 1000 & sleep 1000'], { signal: stop, quiet: true });
  expect(ok).toBe(false);
});

test('a program that is not there is a failure, not a crash', async () => {
  const { ok, output } = await run(['no-such-program'], { signal: never, quiet: true });
  expect(ok).toBe(false);
  expect(output).toContain('no-such-program');
});
