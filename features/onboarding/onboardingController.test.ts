/*
 * Walks through the whole onboarding against a test server, with a proxy in between that can lose
 * requests or their answers. `signUp` and `finish` list the pages in their order, each with the
 * action that leaves it. The tests go through these lists, restart the application on the way, and
 * compare the pages shown and the data on the server with what was entered.
 */
import { setTimeout as pause } from 'node:timers/promises';
import type { AccountSnapshot } from '../../cloud/accountSnapshot';
import { newDisk } from '../../cloud/testing/accountDevice';
import { type Fate, startProxy } from '../../cloud/testing/proxy';
import { startTestServer, type TestServer } from '../../server/testing/testServer';
import { type OnboardingPhone, openOnboarding } from './testing/onboardingPhone';

jest.setTimeout(60_000);

let server: TestServer;
let proxy: Awaited<ReturnType<typeof startProxy>>;
/**
 * Decides by its path what happens to a request. The proxy looks it up for each request, so a test
 * can replace it while the proxy is running.
 */
let fateOf: (path: string) => Fate;
const open: OnboardingPhone[] = [];

beforeAll(async () => {
  server = await startTestServer();
  proxy = await startProxy(server.url, (path) => fateOf(path));
  // The cloud client says in the console when it is offline.
  jest.spyOn(console, 'error').mockImplementation();
});
beforeEach(() => {
  fateOf = () => 'passes';
});
afterEach(() => {
  // `splice(0)` empties the list, so the next test begins without phones. Those that `startAgain`
  // has closed are closed a second time here.
  for (const phone of open.splice(0)) phone.close();
});
afterAll(async () => {
  proxy.close();
  await server.close();
});

async function start(disk = newDisk()) {
  const phone = openOnboarding(proxy.url, disk);
  open.push(phone);
  await phone.untilIdle();
  return phone;
}

/**
 * Only the disk goes over to the new phone, so the answers have to come from there or from the
 * server.
 */
async function startAgain(phone: OnboardingPhone) {
  phone.close();
  return start(phone.disk);
}

/**
 * Has no limit of its own: if no code arrives, the test ends by the timeout of Jest.
 */
async function mailedCode(email: string): Promise<string> {
  for (;;) {
    // Takes the first six digits after the last mention of the address, so a newer mail wins over
    // an older one.
    const [, code] =
      server.log
        .join('')
        .split(email)
        .at(-1)
        ?.match(/\b(\d{6})\b/) ?? [];
    // Without the address in the log, `split` returns the whole log, and the code could be one for
    // somebody else.
    if (code && server.log.join('').includes(email)) return code;
    await pause(10);
  }
}

/** Does what a page does, and waits until the next one can be used. */
async function press(phone: OnboardingPhone, action: (flow: OnboardingPhone['flow']) => unknown) {
  await action(phone.flow);
  await phone.untilIdle();
}

/**
 * The step `auth` has several pages, so its name is put together: without `login` and on the page
 * `email` it is `signup email`.
 */
const pageOf = ({ flow }: OnboardingPhone) => {
  const { step, authPage, login } = flow.state();
  return step === 'auth' ? `${login ? 'login' : 'signup'} ${authPage}` : step;
};

/**
 * All tests share one server, so each account needs an address of its own.
 */
const email = () => `${crypto.randomUUID()}@example.com`;
const password = 'correct horse';

/** What somebody does on each page to get through the questions and an account. */
const signUp = (address: string): [page: string, action: (flow: OnboardingPhone['flow']) => unknown][] => [
  ['welcome', (flow) => flow.begin()],
  [
    'profile',
    (flow) => {
      // The server is expected to have the name without these spaces in the end.
      flow.answer({ name: ' Анна ', gender: 'female' });
      flow.go('photo');
    },
  ],
  ['photo', (flow) => flow.go('birthday')],
  [
    'birthday',
    (flow) => {
      flow.answer({ birthday: '1995-04-12' });
      flow.go('features');
    },
  ],
  ['features', (flow) => flow.completeQuestions()],
  ['celebration', (flow) => flow.startRegistration()],
  ['signup choice', (flow) => flow.signIn.onProgress('email', '')],
  [
    'signup email',
    async (flow) => {
      expect(await flow.signIn.onAuthenticate(address, password)).toBe('confirmation');
      flow.signIn.onProgress('signup-code', address);
    },
  ],
  [
    'signup signup-code',
    async (flow) => flow.signIn.onConfirmEmail(flow.state().email, await mailedCode(address)),
  ],
];

const finish: ReturnType<typeof signUp> = [
  ['pair', (flow) => flow.pairing.complete()],
  ['notifications', (flow) => flow.finishNotifications(true)],
];

async function newMember(phone: OnboardingPhone, address = email()) {
  for (const [, action] of signUp(address)) await press(phone, action);
  return address;
}

/** What the server has in the end: it may learn of it a little later. */
async function finishedOnServer({ call }: OnboardingPhone): Promise<AccountSnapshot> {
  for (;;) {
    const snapshot = await call('bootstrap');
    const { setup_step: setUp, onboarding_step: step, notification_prompted: asked } = snapshot.profile;
    if (setUp === 'done' && step === 'done' && asked) return snapshot;
    await pause(20);
  }
}

test('nobody starts over, though they close the application on every page', async () => {
  let phone = await start();
  const address = email();
  for (const [page, action] of [...signUp(address), ...finish]) {
    expect(pageOf(phone)).toBe(page);
    await press(phone, action);
    // Read after the action, so that the answers given on this very page have to survive the
    // restart too.
    const { answers, pairCode } = phone.flow.state();
    phone = await startAgain(phone);
    if (phone.shows() === 'flow') expect(phone.flow.state()).toMatchObject({ answers, pairCode });
  }
  expect(phone.shows()).toBe('application');
  const { profile, state } = await finishedOnServer(phone);
  expect(profile).toMatchObject({ nickname: 'Анна', gender: 'female', birthday: '1995-04-12' });
  expect(state?.notificationsEnabled).toBe(true);
  const birthday = { profileKey: 'birthday:me', isoDate: '1995-04-12', title: 'День рождения · Анна' };
  expect(state?.sharedEvents).toContainEqual(expect.objectContaining(birthday));
});

test.each<[Fate, string]>([
  ['is lost', 'tries again'],
  ['loses its answer', 'tries again'],
  ['loses its answer', 'starts the application again'],
])('every request %s once, and the person %s: nothing is asked twice', async (fate, then) => {
  let phone = await start();
  const pages = [...signUp(email()), ...finish];
  // Eight of the eleven pages pass undisturbed. The code, the pairing and the notifications are
  // left for the loop.
  for (const [, action] of pages.slice(0, -3)) await press(phone, action);

  const seen = [''];
  let passing = 0;
  while (phone.shows() !== 'application') {
    const page = phone.shows() === 'flow' ? pageOf(phone) : phone.shows();
    // First no request gets through, then one, then two …
    passing = page === seen.at(-1) ? passing + 1 : 0;
    seen.push(page);
    let left = passing;
    // With `passing` at 1, the first request takes `left` to 0 and passes. The second takes it to
    // -1 and meets the fate, as do all later ones, also those of the restart below.
    fateOf = (path) => {
      if (!path.endsWith('/brenta')) return 'passes';
      left -= 1;
      return left < 0 ? fate : 'passes';
    };
    // A page outside the list, such as `profile failed`, is left by loading the profile again.
    await press(phone, new Map(pages).get(page) ?? ((flow) => flow.loadProfileAgain()));
    if (then === 'starts the application again') phone = await startAgain(phone);
  }
  // Attempts in a row count as one page. A page that returns after another one, even after
  // `profile failed`, is listed twice and fails the test.
  const asked = seen.filter((page, i) => page && page !== 'profile failed' && page !== seen[i - 1]);
  expect(asked).toEqual(['signup signup-code', 'pair', 'notifications']);
  fateOf = () => 'passes';
  phone = await startAgain(phone);
  await finishedOnServer(phone);
});
