import { memoryStorage } from '@/platform/testing/memoryStorage';
import type { CloudCall, DiagnosticEvent } from '@/store/functionContract';
import { createDiagnostics, diagnosticEvent, diagnosticsKey } from './diagnostics';

const settled = () => new Promise((resolve) => setImmediate(resolve));

function device() {
  const storage = memoryStorage();
  const sent: string[] = [];
  const analytics: string[] = [];
  const server = { answer: async () => {}, now: 1_000_000 };
  let returned = () => {};
  let fail: (fatal: boolean) => void = () => {};
  const call = (async (_operation: string, { events }: { events: DiagnosticEvent[] }, owner: string) => {
    await server.answer();
    sent.push(`${owner}: ${events.map(({ code }) => code).join(' ')}`);
  }) as unknown as CloudCall;
  const diagnostics = createDiagnostics({
    call,
    storage,
    platform: 'android',
    release: 'r1',
    reportAnalyticsDiagnostic: (code) => analytics.push(code),
    watchLifecycle(listener) {
      returned = () => listener('active');
      return () => {};
    },
    watchUncaughtErrors: (listener) => {
      fail = listener;
    },
    now: () => server.now,
  });
  const stored = async (user = 'anna'): Promise<string[]> =>
    JSON.parse((await storage.getItem(diagnosticsKey(user))) ?? '[]').map(
      ({ code }: DiagnosticEvent) => code,
    );
  return {
    ...diagnostics,
    server,
    storage,
    analytics,
    stored,
    takeSent: async () => {
      await settled();
      return sent.splice(0);
    },
    returned: () => returned(),
    fail: (fatal: boolean) => fail(fatal),
  };
}

const offline = async () => {
  throw new Error('NETWORK_UNAVAILABLE');
};

test('codes reach the server once in a minute each, and only those of a user', async () => {
  const { reportDiagnostic, setDiagnosticOwner, server, takeSent, analytics } = device();
  reportDiagnostic('js_error');
  setDiagnosticOwner('anna');
  reportDiagnostic('signed_in');
  server.now += 59_999;
  reportDiagnostic('signed_in');
  server.now += 1;
  reportDiagnostic('signed_in');
  const sent = await takeSent();
  expect(sent.join(' ').match(/signed_in/g)).toHaveLength(2);
  expect(analytics).toEqual(['signed_in', 'signed_in']);
});

test('they wait on the device until the server has them, 80 at most', async () => {
  const {
    reportDiagnostic,
    setDiagnosticOwner,
    server,
    takeSent,
    stored,
    returned,
    installDiagnostics,
    fail,
  } = device();
  installDiagnostics();
  server.answer = offline;
  setDiagnosticOwner('anna');
  for (let minute = 0; minute < 81; minute += 1) {
    server.now += 60_000;
    reportDiagnostic(minute ? 'sync_retry' : 'signed_in');
  }
  await settled();
  expect(await stored()).toEqual(Array(80).fill('sync_retry'));
  // They are for the one whom they were about.
  setDiagnosticOwner('boris');
  fail(true);
  expect(await takeSent()).toEqual([]);
  server.answer = async () => {};
  returned();
  expect(await takeSent()).toEqual(['boris: js_error']);
  expect([await stored('boris'), (await stored()).length]).toEqual([[], 80]);
});

test('what is reported while others are being sent stays, though they fill the list', async () => {
  const { reportDiagnostic, setDiagnosticOwner, server, takeSent, stored, flushDiagnostics } = device();
  server.answer = offline;
  setDiagnosticOwner('anna');
  for (let minute = 0; minute < 80; minute += 1) {
    server.now += 60_000;
    reportDiagnostic('sync_retry');
  }
  await settled();
  server.answer = async () => {
    server.answer = offline;
    reportDiagnostic('sync_rejected');
    reportDiagnostic('mood_saved');
    await settled();
  };
  await flushDiagnostics();
  expect((await takeSent())[0]).toMatch(/^anna: sync_retry/);
  expect(await stored()).toEqual(['sync_rejected', 'mood_saved']);
});

test.each([
  ['1.2.3_a-b', '1.2.3_a-b'],
  ['x'.repeat(30), 'x'.repeat(30)],
  ['x'.repeat(31), 'unknown'],
  ['-1', 'unknown'],
  [undefined, 'unknown'],
])('the release %s is reported as %s', (release, expected) => {
  expect(diagnosticEvent('js_error', 'windows', false, release)).toMatchObject({
    release: expected,
    platform: 'unknown',
  });
});
