/*
 * Plays whole onboardings on simulated phones against one running test server, with a proxy in
 * between that lets a request pass, loses it or loses its answer. `signUp` and `finish` together
 * are the script of one person, page by page. Tests walk through it with `press`, which waits
 * until the phone is idle, and then compare the page, the answers and the server's profile. The
 * server and its accounts outlive a single test, so addresses are random, while the proxy's
 * behaviour is reset before each test and the phones are closed after it. A restart means closing
 * a phone and opening another one on the same disk.
 */
import { setTimeout as pause } from 'node:timers/promises';
import { expiredSessionMessage } from '@/cloud/account/accountErrors';
import { reportSessionFailure } from '@/cloud/client/sessionValidity';
import { newDisk } from '@/cloud/testing/accountDevice';
import { type Fate, startProxy } from '@/cloud/testing/proxy';
import type { AccountSnapshot } from '@/domain/records/account';
import { type OnboardingPhone, openOnboarding } from '@/features/onboarding/testing/onboardingPhone';
import { mailedCode } from '@/server/testing/mailedCode';
import { startTestServer, type TestServer } from '@/server/testing/testServer';
import type { OnboardingServices } from './onboardingServices';

let server: TestServer;
let proxy: Awaited<ReturnType<typeof startProxy>>;
/**
 * Decides what happens to a request, by its path. Tests assign a new function to it in the middle
 * of a run.
 */
let fateOf: (path: string) => Fate;
const open: OnboardingPhone[] = [];

beforeAll(async () => {
  server = await startTestServer();
  // The arrow function looks `fateOf` up at every request. Handing over `fateOf` itself would pass
  // undefined, because `beforeEach` hasn't set it yet, and later assignments would have no effect.
  proxy = await startProxy(server.url, (path) => fateOf(path));
  // The cloud client says in the console when it is offline.
  jest.spyOn(console, 'error').mockImplementation();
});
beforeEach(() => {
  fateOf = () => 'passes';
});
afterEach(() => {
  // `splice(0)` empties the list while handing out its phones, so the next test begins with none.
  // A phone that `startAgain` has closed is still in the list and gets closed a second time here.
  for (const phone of open.splice(0)) phone.close();
});
afterAll(async () => {
  proxy.close();
  await server.close();
});

/**
 * The default disk is made anew for every call, so two phones share nothing unless a disk is
 * passed in.
 */
async function start(disk = newDisk(), services: Partial<OnboardingServices> = {}) {
  const phone = openOnboarding(proxy.url, disk, services);
  // Registered before the wait, so that the phone is closed even if it never becomes idle.
  open.push(phone);
  await phone.untilIdle();
  return phone;
}

/**
 * Only the disk is carried over: what was merely in memory is lost, and so are any `services` that
 * were given to `start`.
 */
async function startAgain(phone: OnboardingPhone) {
  phone.close();
  return start(phone.disk);
}

/**
 * Looks into the server's log every 10 ms until the mail with the code is there. It has no time
 * limit of its own.
 */
async function codeFor(address: string): Promise<string> {
  for (;;) {
    const code = mailedCode(server.log, address);
    if (code) return code;
    await pause(10);
  }
}

/** Does what a page does, and waits until the next one can be used. */
async function press(phone: OnboardingPhone, action: (flow: OnboardingPhone['flow']) => unknown) {
  // An action may return a promise or nothing, and `await` takes both. If the action rejects, so
  // does `press`.
  await action(phone.flow);
  await phone.untilIdle();
}

/**
 * The step "auth" covers several pages, so its name is put together from the mode and the page, as
 * in "signup email" or "login choice". The names in `signUp` and `finish` must match these
 * exactly.
 */
const pageOf = ({ flow }: OnboardingPhone) => {
  const { step, authPage, login } = flow.state();
  return step === 'auth' ? `${login ? 'login' : 'signup'} ${authPage}` : step;
};

const email = () => `${crypto.randomUUID()}@example.com`;
const password = 'correct horse';

/** What somebody does on each page to get through the questions and an account. */
const signUp = (address: string): [page: string, action: (flow: OnboardingPhone['flow']) => unknown][] => [
  ['welcome', (flow) => flow.begin()],
  [
    'profile',
    (flow) => {
      flow.answer({ name: 'Анна', gender: 'female' });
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
      // "confirmation" means that the account still needs the code from the mail. The move to the
      // page for that code is then reported by hand, as the page would do it.
      expect(await flow.signIn.onAuthenticate(address, password)).toBe('confirmation');
      flow.signIn.onProgress('signup-code', address);
    },
  ],
  [
    'signup signup-code',
    async (flow) => flow.signIn.onConfirmEmail(flow.state().email, await codeFor(address)),
  ],
];

/**
 * The two pages that follow once there is an account. They are kept apart from `signUp` because
 * some tests stop between the two.
 */
const finish: ReturnType<typeof signUp> = [
  ['pair', (flow) => flow.pairing.complete()],
  ['notifications', (flow) => flow.finishNotifications(true)],
];

/** A phone whose owner has got as far as this page. */
async function startAt(page: string, address = email()) {
  // Stops before the action of the given page: "photo" runs the actions of "welcome" and "profile"
  // and leaves the photo page open. A name that isn't in the script, such as the empty one, never
  // matches, so the whole script runs and the account is finished.
  const phone = await start();
  for (const [each, action] of [...signUp(address), ...finish]) {
    if (each === page) break;
    await press(phone, action);
  }
  return phone;
}

/** What the server has in the end: it may learn of it a little later. */
async function finishedOnServer({ call }: OnboardingPhone): Promise<AccountSnapshot> {
  // `tellServer` sends the wish for notifications first and these profile fields after it. Once
  // they are set, the snapshot therefore holds the notification setting too.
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
    // Checked before each action, so a restart that led back to an earlier page, or past one,
    // would be noticed on the next round.
    expect(pageOf(phone)).toBe(page);
    await press(phone, action);
    const { answers, pairCode } = phone.flow.state();
    phone = await startAgain(phone);
    // After the last page the application is shown and there is no flow left to compare.
    if (phone.shows() === 'flow') expect(phone.flow.state()).toMatchObject({ answers, pairCode });
  }
  expect(phone.shows()).toBe('application');
  const { profile, state } = await finishedOnServer(phone);
  expect(profile).toMatchObject({ nickname: 'Анна', gender: 'female', birthday: '1995-04-12' });
  expect(state?.notificationsEnabled).toBe(true);
  // The birthday from the profile must also turn up among the shared events, under a title that
  // contains the name.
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
  // Eight of the eleven pages are passed with a working connection. The last three, from the
  // mailed code on, have to cope with the failures.
  for (const [, action] of pages.slice(0, -3)) await press(phone, action);

  // The empty entry equals no page, so the first round starts with `passing` at 0.
  const seen = [''];
  let passing = 0;
  // Each round handles the page that is shown at the moment, and the loop ends only when the
  // application appears.
  while (phone.shows() !== 'application') {
    const page = phone.shows() === 'flow' ? pageOf(phone) : phone.shows();
    // First no request gets through, then one, then two …
    passing = page === seen.at(-1) ? passing + 1 : 0;
    seen.push(page);
    // Counts down within one round. With `passing` at 1, the first request brings it to 0 and
    // passes, and the second brings it to -1 and meets the fate.
    let left = passing;
    fateOf = (path) => {
      // Requests to other paths are neither counted nor disturbed.
      if (!path.endsWith('/brenta')) return 'passes';
      left -= 1;
      return left < 0 ? fate : 'passes';
    };
    // A page outside the script, such as "profile failed", has no action in the map, and there the
    // person asks for the profile once more.
    await press(phone, new Map(pages).get(page) ?? ((flow) => flow.loadProfileAgain()));
    if (then === 'starts the application again') phone = await startAgain(phone);
  }
  // Leaves out the empty start, the failure page and direct repetitions. A page that came back
  // after a different one would be listed twice, and the comparison would fail.
  const asked = seen.filter((page, i) => page && page !== 'profile failed' && page !== seen[i - 1]);
  expect(asked).toEqual(['signup signup-code', 'pair', 'notifications']);
  // The application can be reached before the server knows that the person is through. With a
  // working connection, one restart has to be enough to tell it.
  fateOf = () => 'passes';
  phone = await startAgain(phone);
  await finishedOnServer(phone);
});

test('the arrow leads back from every page, and out of an account only after a question', async () => {
  const address = email();
  const phone = await startAt('signup choice', address);
  // Collects the page after every press, including the one it was to reach. If that page is open
  // already, nothing is pressed and the list is empty.
  const goBack = async (until: string) => {
    const pages = [];
    while (pageOf(phone) !== until) {
      await press(phone, (flow) => flow.back());
      pages.push(pageOf(phone));
    }
    return pages;
  };
  const questions = ['features', 'birthday', 'photo', 'profile'];
  expect(await goBack('welcome')).toEqual(['celebration', ...questions, 'welcome']);
  await press(phone, (flow) => flow.openSignIn());
  // Sign-in was opened from the first page, so one press leads back there without passing the
  // questions.
  expect(await goBack('welcome')).toEqual(['welcome']);

  // The first walk stopped before the account was made, so the same address can still be
  // registered here.
  for (const [, action] of signUp(address)) await press(phone, action);
  // With an account, the pages for signing up are skipped on the way back.
  expect(await goBack('profile')).toEqual(['celebration', ...questions]);
  // Going back from the first question would now mean leaving the account, so the arrow only
  // raises the question, and `stay` takes it away again.
  await press(phone, (flow) => flow.back());
  expect(phone.flow.state().leaving).toBe(true);
  phone.flow.stay();
  expect([pageOf(phone), phone.flow.state().leaving]).toEqual(['profile', false]);

  await press(phone, (flow) => flow.back());
  await press(phone, (flow) => flow.returnToSignIn());
  expect(pageOf(phone)).toBe('login choice');
  expect(phone.account.state().session).toBeUndefined();

  // Whoever signs in again goes on with what they have said.
  await press(phone, (flow) => flow.signIn.onAuthenticate(address, password));
  expect(pageOf(phone)).toBe('profile');
  await press(phone, (flow) => flow.startRegistration());
  await press(phone, (flow) => flow.pairing.complete());
  // On the page about notifications the arrow leads forward, into the application.
  await press(phone, (flow) => flow.back());
  expect(phone.shows()).toBe('application');
});

test('a session that ends half-way leaves nothing to the next person, and everything to the same one', async () => {
  const [anna, boris] = [email(), email()];
  // Boris gets a finished account on a phone of his own, so that he can sign in on Anna's later.
  await startAt('', boris);
  const phone = await startAt('pair', anna);
  // The answers are held back so that the session ends while an action is still waiting for one.
  const release = phone.holdAnswers();
  const completing = phone.flow.pairing.complete();
  await pause(50);
  expect(phone.flow.state().busy).toBe(true);
  reportSessionFailure(phone.account.state().session?.user.id);

  // The phone counts as idle although the action still waits, because a change of user makes the
  // controller abandon it and clear `busy`.
  await phone.untilIdle();
  expect(pageOf(phone)).toBe('login email');
  const error = expiredSessionMessage;
  expect(phone.flow.state()).toMatchObject({ answers: { name: '' }, email: anna, error });
  // The late answer now reaches an action that nobody waits for any more. Its outcome must not
  // replace the message about the expired session.
  release();
  await completing;
  expect(phone.flow.state()).toMatchObject({ step: 'auth', error });
  // It is said where one signs in, and not under what follows.
  phone.flow.signIn.onProgress('recovery', anna);
  expect(phone.flow.state().error).toBe('');
  expect(await phone.flow.signIn.onRequestRecovery(anna)).toBe(true);

  await press(phone, (flow) => flow.signIn.onAuthenticate(boris, password));
  expect(phone.shows()).toBe('application');
  await phone.account.signOut();
  await phone.untilIdle();
  // Her answers were hidden from Boris but not lost: signing in brings back both the page and what
  // she had said.
  await press(phone, (flow) => flow.signIn.onAuthenticate(anna, password));
  expect(pageOf(phone)).toBe('pair');
  expect(phone.flow.state().answers).toMatchObject({ name: 'Анна', birthday: '1995-04-12' });
});

test('whose account was deleted on another phone begins anew, and not where one signs in', async () => {
  const phone = await startAt('');
  // The user is remembered now, since the id is needed after the account has been deleted.
  const { user } = phone.account.state().session ?? {};
  const plan = await phone.call('account_action_preview');
  // The deletion goes straight to the server, as if from elsewhere. This phone learns of it only
  // through the failure of its session.
  await phone.call('account_action', { ...plan, action: 'delete', word: 'удалить', requestId: 'delete' });
  reportSessionFailure(user?.id);
  while (!phone.account.state().deleted) await pause(10);
  await phone.untilIdle();
  // The controller sets `returning` to false for a deleted account, which is why the first page
  // appears here and not the one for signing in.
  expect(phone.flow.state()).toMatchObject({ step: 'welcome', email: '', answers: { name: '' } });
});

test('a finished account is in the application at once, on a new device and without a connection', async () => {
  const address = email();
  await startAt('', address);
  const phone = await start();
  await press(phone, (flow) => flow.openSignIn());
  // The failure reaches the caller, so the page can show it, and the flow stays where it was.
  await expect(phone.flow.signIn.onAuthenticate(address, 'wrong')).rejects.toThrow();
  expect(pageOf(phone)).toBe('login choice');

  // A set keeps the order of first appearance. Anything shown between the flow and the
  // application, such as a failure page, would be a third entry.
  const shown = new Set<string>();
  phone.flow.subscribe(() => shown.add(phone.shows()));
  await press(phone, (flow) => flow.signIn.onAuthenticate(address, password));
  expect([...shown]).toEqual(['flow', 'application']);

  // The restart below gets no answer from the server and has only the disk to go by, so the
  // account must have arrived before the connection is cut.
  await phone.until(({ account }) => account.snapshot);
  await pause(50);
  fateOf = () => 'is lost';
  expect((await startAgain(phone)).shows()).toBe('application');
});

test('whoever signs up with an address that has an account learns that it does', async () => {
  const address = email();
  await startAt('', address);
  const phone = await startAt('signup email');
  // The password differs from the one of the existing account. With the right one, the same page
  // signs the person in.
  await expect(phone.flow.signIn.onAuthenticate(address, 'another horse')).rejects.toThrow('email_exists');
});

test('a code whose answer got lost: another one opens the account, with everything that was said', async () => {
  const address = email();
  const phone = await startAt('signup signup-code', address);
  // The server receives the code and acts on it, but the phone never hears of it.
  fateOf = (path) => (path.includes('/verify') ? 'loses its answer' : 'passes');
  const code = await codeFor(address);
  await expect(phone.flow.signIn.onConfirmEmail(address, code)).rejects.toThrow();
  fateOf = () => 'passes';
  // The same address and password lead to a second code instead of a refusal.
  expect(await phone.flow.signIn.onAuthenticate(address, password)).toBe('confirmation');
  const another = await codeFor(address);
  await press(phone, (flow) => flow.signIn.onConfirmEmail(address, another));
  expect(pageOf(phone)).toBe('pair');
  expect(phone.account.state().snapshot?.profile.nickname).toBe('Анна');
});

test('an account made with Google takes the answers over, and an older one keeps its own', async () => {
  const address = email();
  // Picks an account on the Google page. `redirect: 'manual'` keeps `fetch` from following the
  // answer, so that the link back to the application can be read from its header.
  const choose = async (page: string) => {
    const body = new URLSearchParams({ email: address });
    const reply = await fetch(page, { method: 'POST', body, redirect: 'manual' });
    return reply.headers.get('location') ?? undefined;
  };
  // Both rounds use one address on two new phones. The first makes the account as "Анна", and the
  // second, with another name typed in, must end up with "Анна" as well.
  for (const [name, saved] of [
    ['Анна', 'Анна'],
    ['Кто-то', 'Анна'],
  ] as const) {
    const phone = await startAt('signup choice');
    phone.flow.answer({ name });
    // The page is still open, and she has a look at the application.
    let link: string | undefined;
    phone.google.visit = async (page) => {
      // The link is kept aside and the visit ends without one, so the sign-in isn't completed yet
      // and the page stays the same.
      link = await choose(page);
      return undefined;
    };
    await press(phone, (flow) => flow.signIn.onSocialAuthenticate('google'));
    expect(pageOf(phone)).toBe('signup choice');
    // Now the link arrives from outside, and the sign-in goes on from there.
    phone.follow(link ?? '');
    await phone.until(({ account }) => account.snapshot);
    await phone.untilIdle();
    expect(phone.flow.state().answers.name).toBe(saved);
    expect(phone.account.state().snapshot?.profile.nickname).toBe(saved);
  }
});

test('two people find each other by a code', async () => {
  const [anna, boris] = [await startAt('pair'), await startAt('pair')];
  const { transport } = anna.flow.pairing;
  const invitation = await transport.create();
  // The page would report these changes itself. Without a page, the test has to do it.
  anna.flow.pairing.pairChanged(invitation);
  anna.flow.pairing.pairProgress('invite', 'invite', '');
  const { code = '' } = invitation;

  // The link is opened, and the application closed once more.
  boris.follow(`https://example.com/?code=${code}`);
  boris.flow.pairing.pairProgress('preview', 'join', code);
  // The script has called both of them "Анна". The new name must reach the server before the two
  // are joined, because Anna is to see it below.
  boris.flow.answer({ name: 'Борис' });
  expect(await boris.flow.pairing.transport.preview(code)).toEqual({ nickname: 'Анна' });
  // The restart must bring back the page, the code and the inviter's name without another preview.
  const again = await startAgain(boris);
  expect(again.flow.state()).toMatchObject({
    pairPage: 'preview',
    pairCode: code,
    pair: { partnerName: 'Анна' },
  });

  await again.flow.pairing.transport.accept(code);
  await anna.until(({ pair }) => pair.status === 'connected' && pair.partnerName === 'Борис');
  await again.until(({ pair }) => pair.status === 'connected');
  await press(again, (flow) => flow.pairing.complete());
  // The code has been used, so it no longer waits to be answered.
  expect([pageOf(again), again.account.state().pendingCode]).toEqual(['notifications', '']);
});

test('an invitation that somebody follows comes first, until it has had its answer', async () => {
  const boris = await startAt('pair');
  const { code = '' } = await boris.flow.pairing.transport.create();
  const anna = await startAt('notifications');
  const link = `https://example.com/?code=${code}`;
  anna.follow(link);
  // Nothing is awaited after the link, so the page has to change at once.
  expect(pageOf(anna)).toBe('pair');
  await expect(boris.flow.pairing.transport.preview(code)).rejects.toThrow('INVITATION_OWN');

  // Without an answer it waits, on whatever page she goes on.
  await press(anna, (flow) => flow.pairing.complete());
  expect(pageOf(anna)).toBe('notifications');
  await press(anna, (flow) => flow.finishNotifications(false));
  const again = await startAgain(anna);
  // The code survives the end of the onboarding and the restart, since she has neither accepted
  // nor looked at the invitation.
  expect([again.shows(), again.account.state().pendingCode]).toEqual(['application', code]);

  // Who is through stays in the application, also while the server hasn't heard of it.
  const through = await startAt('notifications');
  fateOf = () => 'is lost';
  await press(through, (flow) => flow.finishNotifications(false));
  through.follow(link);
  await pause(50);
  expect((await startAgain(through)).shows()).toBe('application');
  fateOf = () => 'passes';

  // The questions come before it: the inviter is to see a name.
  const stranger = await startAt('photo');
  stranger.follow(link);
  expect(pageOf(stranger)).toBe('photo');
});

test('the next person on a phone is asked for everything', async () => {
  const address = email();
  await startAt('', address);
  let phone = await startAt('signup email');
  // The sign-up page was given the right password of an existing, finished account, so this is a
  // sign-in and leads into the application.
  await press(phone, (flow) => flow.signIn.onAuthenticate(address, password));
  expect(phone.shows()).toBe('application');
  await phone.account.signOut();
  await phone.untilIdle();
  expect(pageOf(phone)).toBe('login choice');
  // Changing from signing in to signing up begins with the questions, and none of the former
  // person's answers or address may be filled in.
  await press(phone, (flow) => flow.signIn.onToggle());
  expect(phone.flow.state()).toMatchObject({ step: 'profile', answers: { name: '' }, email: '' });
  // The same comparison after a restart shows that nothing was left on the disk either.
  phone = await startAgain(phone);
  expect(phone.flow.state()).toMatchObject({ step: 'profile', answers: { name: '' }, email: '' });
});

test('nobody joins another pair while changes of their own are still on the device', async () => {
  const phone = await startAt('notifications');
  const { session, snapshot } = phone.account.state();
  // Unsent changes are stored by user and pair. One is written directly to the disk, as if it had
  // been made without a connection.
  const outbox = `brenta-outbox:${session?.user.id}:${snapshot?.pair?.id}`;
  const items = [{ id: '1', action: { type: 'NOTIFICATIONS', enabled: false } }];
  await phone.disk.storage.setItem(outbox, JSON.stringify(items));
  const { transport } = phone.flow.pairing;
  // `transport.error` turns the failure into the text for the person. No invitation was made for
  // this code, yet the text must be about the unsent changes.
  const refused = await transport.accept('ABCDEF').catch(transport.error);
  expect(refused).toBe('Дождись отправки изменений и повтори подключение. Данные останутся на устройстве.');
});

test('a photo that is gone from the device is said to be gone, and stops nobody', async () => {
  // This failure counts as permanent, so the core removes the photo from the answers and reports
  // it as lost.
  const lost = async () => {
    throw new Error('LOCAL_MEDIA_MISSING');
  };
  const phone = await start(newDisk(), { uploadProfilePhoto: lost });
  const address = email();
  for (const [page, action] of signUp(address)) {
    if (page === 'photo') phone.flow.answer({ avatar: 'file:///photo.jpg' });
    await press(phone, action);
  }
  // The account exists and the person is one page further, although the photo failed.
  expect(phone.flow.state()).toMatchObject({
    step: 'pair',
    error: 'Не получилось добавить фото. Можно продолжить без него.',
  });
  // The photo is no longer among the answers, so the next attempt doesn't fail on it again.
  await press(phone, (flow) => flow.pairing.complete());
  expect(pageOf(phone)).toBe('notifications');
});

test('what was finished on another device is finished here too', async () => {
  const address = email();
  const phone = await startAt('pair', address);
  const other = await start();
  await press(other, (flow) => flow.signIn.onAuthenticate(address, password));
  // This device has no draft of its own, so the answers come from the server, and the person
  // passes the questions with them filled in.
  expect(other.flow.state()).toMatchObject({
    step: 'profile',
    answers: { name: 'Анна', gender: 'female' },
    pair: { status: 'solo' },
  });
  await press(other, (flow) => flow.startRegistration());
  await press(other, (flow) => flow.pairing.complete());
  // The first phone is only refreshed and nobody presses anything on it: the server's profile
  // alone moves it on.
  await phone.account.refresh();
  expect(pageOf(phone)).toBe('notifications');
  await press(other, (flow) => flow.finishNotifications(true));
  // Refreshing before the server has heard of it could still bring the unfinished profile.
  await finishedOnServer(other);
  await phone.account.refresh();
  expect(phone.shows()).toBe('application');
});

test('somebody without a pair is led to one, under their own name', async () => {
  const phone = await startAt('');
  const { snapshot } = phone.account.state();
  if (!snapshot) throw new Error('There is no account');
  // Takes the pair out of a finished account, as a snapshot from the server might.
  phone.account.acceptSnapshot({ ...snapshot, pair: undefined, state: undefined });
  expect([phone.shows(), pageOf(phone)]).toEqual(['flow', 'pair']);
  expect(phone.flow.state().answers).toMatchObject({ name: 'Анна', birthday: '1995-04-12' });
  await press(phone, (flow) => flow.pairing.complete());
  await press(phone, (flow) => flow.finishNotifications(false));
  expect(phone.shows()).toBe('application');
});
