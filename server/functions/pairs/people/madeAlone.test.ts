/*
 * Runs several phones against one test server and checks what a person's entries do as they join,
 * leave and rejoin pairs. Each test makes its own phones, so the tests share the server but no
 * people. A test fills a phone, moves it with join and leave, and reads the outcome with pairOf,
 * whose answer is a snapshot: after a further step it has to be asked for again. The order of the
 * awaited steps is the story under test. One test also changes the limits in pairLimits, which are
 * shared, and puts them back at its end.
 */
import { catalogueMaterials, materialAdult } from '@/domain/catalogue/liveCatalogue';
import { adultContentAge } from '@/domain/pair/adultContent';
import type { PairState, Person } from '@/domain/records/pairState';
import { syncMomentMessages } from '@/domain/space/memories';
import { momentOccasion } from '@/domain/space/moments';
import { readableMoments } from '@/domain/space/readableMoments';
import { pairLimits } from '@/server/functions/pairs/state/pairSize';
import { live, type Phone, startTestServer, type TestServer } from '@/server/testing/testServer';
import type { StoreAction } from '@/store/actions';
import { pairActivitySeries } from '@/store/rewards/activitySeries';
import { chatMessage } from '@/store/testing/pairState';

let server: TestServer;
beforeAll(async () => {
  server = await startTestServer();
});
afterAll(() => server.close());

/**
 * The first phone makes the invitation and the second accepts it. In a new pair this order sets
 * the roles: after join(anna, boris), her entries are under 'me' and his under 'partner'. The code
 * is returned so that a test can send the same one again.
 */
async function join(host: Phone, guest: Phone) {
  const { code } = await host.call('invite_create');
  return { code, joined: await guest.call('invite_accept', { code }) };
}

/**
 * The preview has to come first, as its pairId and revision go back with the action itself. They
 * are asked for at each call, because both belong to the pair the phone is in now. Each call has
 * its own requestId, so leaving twice in one test makes two separate requests.
 */
async function leave(phone: Phone) {
  const { pairId, revision } = await phone.call('account_action_preview');
  const requestId = crypto.randomUUID();
  await phone.call('account_action', { action: 'leave', word: 'покинуть', pairId, revision, requestId });
}

/** The pair and its state, as this phone gets them. */
async function pairOf(phone: Phone) {
  // The scope comes from the profile and the rest from the pair, so one result can tell both which
  // pair it is and whether the phone has moved since an earlier call.
  const { pair, profile, state } = await phone.call('bootstrap');
  return { ...pair, scope: profile.pair_scope_version, state } as {
    id: string;
    role: Person;
    connected: boolean;
    scope: number;
    state: PairState;
  };
}

/** The titles of all that the two share. */
function titlesIn({ notes, wishes, sharedEvents, savedMoments }: PairState) {
  // Events with a profileKey, such as birthdays, would add titles that the tests do not count as
  // plans, so they are left out.
  const plans = sharedEvents.filter(({ profileKey }) => !profileKey);
  // Each list is sorted, so a comparison does not depend on the order in which two people's
  // entries were put together. A moment is represented by its answers, joined into one string.
  return {
    notes: notes.map(({ title }) => title).sort(),
    wishes: wishes.map(({ title }) => title).sort(),
    plans: plans.map(({ title }) => title).sort(),
    moments: savedMoments.map(({ answers }) => Object.values(answers).join()).sort(),
  };
}

/** Fills every page of «Наше», and the questionnaire, before there is a partner. */
async function settleIn(phone: Phone, name: string) {
  // The name serves as title, text and revision alike, so a single word in an expectation tells
  // whose entry it was.
  const about = { title: name, visibility: 'shared' } as const;
  const answers = Array.from({ length: 3 }, () => ({ choices: [], text: name }));
  await phone.send({
    type: 'NOTE_SAVE',
    note: { ...about, id: `note ${name}`, text: name, color: '#F3D9C9' },
  });
  await phone.send({
    type: 'WISH_SAVE',
    // This id is made of a question and a day. So both have wishes with the same id, which must not cover each other.
    wish: { ...about, id: 'activity-wish:a:2031-05-01:me', subtitle: '', category: name, done: false },
  });
  // Unlike the wish above, the plan has the name in its id, so two people's plans differ in id as
  // well as in title. The reminder is what later shows up in calendarPreferences.
  await phone.send({
    type: 'EVENT_SAVE',
    event: { ...about, id: `plan ${name}`, date: '', isoDate: '2031-05-01', reminder: true },
  });
  await phone.send({ type: 'MOMENT_SAVE', source: { kind: 'own', id: name }, answer: name, photos: [] });
  // Everybody who settles in marks the same game, so two people bring the same favourite into
  // their pair.
  await phone.send({ type: 'ACTIVITY_FAVORITE_TOGGLE', item: { kind: 'game', id: 'draw' } });
  // The role is written as 'me' for whoever calls this. When that person then joins as a guest,
  // the answers have to turn up under 'partner'.
  await phone.send({ type: 'MY_NUANCES_SAVE', person: 'me', revision: name, answers });
  await phone.send({ type: 'MESSAGE', message: chatMessage({ id: `talk ${name}`, text: name }) });
}

test('what each has made before they had a partner is there for both, and stays when the other one leaves', async () => {
  const [anna, boris] = await Promise.all(['Анна', 'Борис'].map((name) => server.newPhone(name)));
  if (!anna || !boris) throw new Error();
  // The two words mean «hers» and «his», and mark every entry of Анна and Борис below.
  await settleIn(anna, 'её');
  await settleIn(boris, 'его');
  await boris.call('profile', { birthday: '1990-02-03' });
  await join(anna, boris);

  // This is the order that sort gives: the second letters decide, and «г» (U+0433) comes before
  // «ё» (U+0451).
  const both = ['его', 'её'];
  const { state } = await pairOf(anna);
  expect(titlesIn(state)).toEqual({ notes: both, wishes: both, plans: both, moments: both });
  // Both wishes were saved under the same id. Two rows, each with its own author, show that
  // neither has covered the other.
  expect(state.wishes.map(({ author, title }) => [title, author]).sort()).toEqual([
    ['его', 'partner'],
    ['её', 'me'],
  ]);
  expect(state.personalNuances).toMatchObject({ me: { revision: 'её' }, partner: { revision: 'его' } });
  // His reminder has to follow his plan to the partner's side, or he would lose it by accepting an
  // invitation.
  expect(state.calendarPreferences.partner['plan его']).toMatchObject({ enabled: true });
  // Both had marked this game, yet the pair has it once, under the host.
  expect(state.favoriteActivities).toEqual([{ kind: 'game', id: 'draw', by: 'me' }]);
  // What he wrote in his own chat does not come into hers with him.
  expect(state.messages.map(({ text }) => text)).not.toContain('его');

  // With live before leaving, the one who stays keeps the notes and wishes of both. Without it, as
  // the stories about silent people show, what a person has brought goes away with them.
  await live(anna, boris);
  await leave(anna);
  const left = await pairOf(boris);
  expect(titlesIn(left.state)).toMatchObject({ notes: both, wishes: both });
});

test('what she has sent alone is among her moments wherever she is, and what was for one stays with that one', async () => {
  const [anna, boris, gleb] = await Promise.all(
    ['Анна', 'Борис', 'Глеб'].map((name) => server.newPhone(name)),
  );
  if (!anna || !boris || !gleb) throw new Error();
  // The role is asked for at each drawing, because Анна is a guest with Борис and the host with
  // Глеб. The id is also the content of the drawing, so momentsOf can tell by it which message a
  // moment came from. The last argument names the person it is meant for.
  const draw = async (phone: Phone, id: string, to?: string) => {
    const { role: from } = await pairOf(phone);
    await phone.send({ type: 'MESSAGE', message: chatMessage({ id, from, text: '', drawing: [id] }), to });
  };
  const momentsOf = async (phone: Phone) =>
    (await pairOf(phone)).state.memories.flatMap(({ drawing }) => drawing ?? []).sort();
  // These three are drawn while she is alone and name no recipient, so they are hers to take
  // along.
  for (const id of ['M1 1', 'M2 2', 'M3 3']) await draw(anna, id);
  await join(boris, anna);
  expect(await momentsOf(boris)).toEqual(['M1 1', 'M2 2', 'M3 3']);
  // A moment made from a message has the message's id after 'message-moment:'. She deletes it in
  // his pair, so the deletion has to reach her own space too.
  await anna.send({ type: 'MEMORY_DELETE', id: 'message-moment:M1 1' });
  await draw(anna, 'M4 4', boris.id);
  await leave(anna);

  const { state } = await pairOf(anna);
  // M1 was deleted while she was with Борис and stays deleted. M4 was meant for him and does not
  // come back with her.
  expect(await momentsOf(anna)).toEqual(['M2 2', 'M3 3']);
  // The message M1 is still in the chat though its moment is gone. That makes the next check
  // matter: going through the messages again could bring the moment back.
  expect(state.messages.map(({ id }) => id)).toEqual(['M1 1', 'M2 2', 'M3 3']);
  // No message makes a second moment, or one that was deleted elsewhere.
  expect(syncMomentMessages(state)).toBe(state);

  // Now somebody comes to her, and she stays where she was with him.
  await join(anna, gleb);
  // Drawn for Глеб in the place where Анна is the host. When he leaves she remains there, so M5 is
  // still among her moments.
  await draw(anna, 'M5 5', gleb.id);
  await leave(gleb);
  expect(await momentsOf(anna)).toEqual(['M2 2', 'M3 3', 'M5 5']);
  await join(boris, anna);
  // Back with Борис, M4 is there again, as it was meant for him, and M5 is not, as it was for
  // Глеб. M1 has not come back by this way either.
  expect(await momentsOf(boris)).toEqual(['M2 2', 'M3 3', 'M4 4']);
});

test('two who were a pair have their history back, whoever of them invites', async () => {
  const [anna, boris] = await server.newPair();
  await live(anna, boris);
  await anna.send({ type: 'MESSAGE', message: chatMessage({ text: 'Наше' }) });
  // Taken before he leaves, so that the id and the scope can be compared after the reunion.
  const before = await pairOf(boris);
  await leave(boris);
  await settleIn(boris, 'потом');

  // This time Борис invites, though he was the guest the first time. The old pair comes back with
  // its old roles, so Анна is 'me' even as the one who accepts.
  const { code, joined } = await join(boris, anna);
  expect(joined.pair).toMatchObject({ id: before.id, role: 'me', connected: true });
  const back = await pairOf(boris);
  expect(back).toMatchObject({ id: before.id, role: 'partner', connected: true });
  // By this number, his phones know that they are in another pair.
  expect(back.scope).toBeGreaterThan(before.scope);
  expect(back.state.messages.map(({ text }) => text)).toContain('Наше');
  // The comparison is exact: the note he made while he was away comes along, and comes once.
  expect(titlesIn(back.state).notes).toEqual(['потом']);
  // Her phone may ask again if the answer has got lost.
  expect((await anna.call('invite_accept', { code })).pair.connected).toBe(true);

  // The same once more: now both phones remember the pair.
  await leave(boris);
  // The note is already in the pair from the first return. Bringing it again would give «потом»
  // twice.
  await join(boris, anna);
  expect(titlesIn((await pairOf(anna)).state).notes).toEqual(['потом']);
});

test('what has come along never comes again, and never covers what has become of it', async () => {
  const [anna, boris] = await Promise.all(['Анна', 'Борис'].map((name) => server.newPhone(name)));
  if (!anna || !boris) throw new Error();
  const birthday = (isoDate: string) =>
    ({
      type: 'EVENT_SAVE',
      event: { id: 'b', title: 'Мой день', date: '', isoDate, kind: 'occasion', recurrence: 'yearly' },
    }) as const;
  // The key of a birthday contains the role, and her role changes: 'me' while she is alone,
  // 'partner' once Борис has invited her. The same event is therefore sent under a different key
  // in each place.
  const ownBirthday = (role: Person, isoDate: string) => {
    const { type, event } = birthday(isoDate);
    return { type, event: { ...event, profileKey: `birthday:${role}` } } as const;
  };
  await settleIn(anna, 'r1');
  await anna.send({ type: 'MOOD_SAVE', person: 'me', day: '', mood: 'Грустно' });
  await anna.send(ownBirthday('me', '1990-01-01'));
  await join(boris, anna);

  // In the new pair she changes some of what she has brought, and deletes the rest.
  const answers = Array.from({ length: 3 }, () => ({ choices: [], text: 'r2' }));
  // Her own answers are saved as 'partner' here, because she is the guest. The new revision makes
  // it possible to see later whether r1 has been written over r2.
  await anna.send({ type: 'MY_NUANCES_SAVE', person: 'partner', revision: 'r2', answers });
  const { state } = await pairOf(anna);
  // Борис has made nothing, so all wishes and moments in this state are hers. Of what titlesIn
  // reports, only the note r1 is left after the deletions.
  for (const { id } of state.wishes) await anna.send({ type: 'WISH_DELETE', id });
  for (const { id } of state.savedMoments) await anna.send({ type: 'MOMENT_DELETE', id });
  await anna.send({ type: 'EVENT_DELETE', id: 'plan r1' });
  await anna.send(ownBirthday('partner', '1991-02-03'));
  await live(boris);
  // Besides returning the titles, this checks that exactly one birthday stands under her present
  // role and that it has the newer date. A second copy with 1990-01-01 would fail here.
  const expectHers = async () => {
    const { role, state: now } = await pairOf(anna);
    const own = now.sharedEvents.filter(({ profileKey }) => profileKey === `birthday:${role}`);
    expect(own.map(({ isoDate }) => isoDate)).toEqual(['1991-02-03']);
    return titlesIn(now);
  };
  await leave(anna);
  // What she deleted in the pair does not reappear from her old space. The note r1 is missing as
  // well: it has become part of the pair with Борис, where the next join finds it.
  expect(await expectHers()).toEqual({ notes: [], wishes: [], plans: [], moments: [] });
  // The date was changed by an event inside the pair, and has to reach her profile, which goes
  // with her.
  expect((await anna.call('bootstrap')).profile.birthday).toBe('1991-02-03');

  await join(boris, anna);
  expect(await expectHers()).toEqual({ notes: ['r1'], wishes: [], plans: [], moments: [] });
  const { state: now } = await pairOf(boris);
  // Her first answers have not replaced the later ones, and the mood she saved while alone is not
  // shown to him.
  expect([now.personalNuances.partner?.revision, now.moods.partner]).toEqual(['r2', null]);
});

test('two find their history also when both were with somebody else, and the invitation says so', async () => {
  const [anna, boris] = await server.newPair();
  const [vera, gleb] = [await server.newPhone('Вера'), await server.newPhone('Глеб')];
  await live(anna, boris);
  await anna.send({ type: 'MESSAGE', message: chatMessage({ text: 'Наше' }) });
  // From here on, each of the two gets a past with somebody else. The search for their common pair
  // therefore has to look further back than the last partner of either.
  await leave(boris);
  await join(anna, vera);
  await live(anna, vera);
  await leave(anna);
  await join(boris, gleb);
  await live(boris, gleb);
  await leave(gleb);
  const { code } = await boris.call('invite_create');
  // The preview comes before accepting, so she learns that it is a reunion while she can still
  // decide.
  expect(await anna.call('invite_preview', { code })).toMatchObject({ nickname: 'Борис', isReunion: true });
  await anna.call('invite_accept', { code });
  const [hers, his] = [await pairOf(anna), await pairOf(boris)];
  expect(his.id).toBe(hers.id);
  expect([hers.role, his.role]).toEqual(['me', 'partner']);
  // An exact list: the old message is back, and nothing from the time with Вера or Глеб is mixed
  // in.
  expect(his.state.messages.map(({ text }) => text)).toEqual(['Наше']);
});

test('nobody makes an adult of a minor by what they bring along', async () => {
  const [anna, boris] = await Promise.all(['Анна', 'Борис'].map((name) => server.newPhone(name)));
  if (!anna || !boris) throw new Error();
  // Born on 1 January fifteen years ago, she is fifteen on any day of the year on which the test
  // runs. In 2030, for example, the date is 2015-01-01.
  const year = new Date().getFullYear() - 15;
  await anna.call('profile', { birthday: `${year}-01-01` });
  await boris.call('profile', { birthday: '1990-02-03' });
  const event = {
    id: 'b',
    title: 'Её день',
    date: '',
    isoDate: '1990-05-01',
    profileKey: 'birthday:partner',
  } as const;
  // While he is alone, Борис enters a birthday for the partner he does not have yet. With the year
  // 1990 it would make whoever joins him an adult.
  await boris.send({ type: 'EVENT_SAVE', event });
  const HOUR = 3_600_000;
  // A surprise with adult material. The reminder is due in two hours and the date in three, which
  // agrees with the lead of 60 minutes.
  await boris.send({
    type: 'DATE_SURPRISE_CREATE',
    id: 'for adults',
    materialId: catalogueMaterials.find((each) => each.date && materialAdult(each))?.id ?? '',
    scheduledAt: Date.now() + 3 * HOUR,
    remindAt: Date.now() + 2 * HOUR,
    leadMinutes: 60,
    preparation: '',
    timezone: 'Europe/Moscow',
  });
  // The surprise has to exist before the join, or the empty list at the end would prove nothing.
  expect((await pairOf(boris)).state.dateSurprises).toHaveLength(1);
  await join(anna, boris);
  const { state } = await pairOf(anna);
  // Her own profile decides, and not the birthday that he has brought for 'partner'.
  expect(adultContentAge(state, 'me')).toBe('minor');
  expect((await pairOf(boris)).state.dateSurprises).toEqual([]);
});

test('a moment of a date says what it was and whether it was for adults, where the date itself is not', async () => {
  const [anna, boris] = await Promise.all(['Анна', 'Борис'].map((name) => server.newPhone(name)));
  if (!anna || !boris) throw new Error();
  await anna.call('profile', { birthday: '1990-02-03' });
  // One date for adults and one that is not, in this order.
  const dates = [true, false].map((adult) =>
    catalogueMaterials.find((each) => each.date && materialAdult(each) === adult),
  );
  // The session has to be started and finished under the same id that the moment then names as its
  // source.
  for (const [place, date] of dates.entries()) {
    const id = `date ${place}`;
    await anna.send({ type: 'DATE_SESSION_START', id, materialId: date?.id ?? '' });
    await anna.send({ type: 'DATE_SESSION_FINISH', id });
    await anna.send({ type: 'MOMENT_SAVE', source: { kind: 'date', id }, answer: 'Свечи', photos: [] });
  }
  await join(boris, anna);
  const { state } = await pairOf(boris);
  // The titles are worked out from the state that Борис gets, so the moments must carry what is
  // needed to name their occasion.
  const titles = state.savedMoments.map((moment) => momentOccasion(state, moment));
  expect(titles.sort()).toEqual(dates.map((date) => date?.title).sort());
  // A copy of his state in which the reader is a minor. Only the age differs, so any change in the
  // answers comes from it.
  const minor = { ...state, profileAges: { me: 'minor' } } as const;
  const answers = readableMoments(minor).savedMoments.map((moment) => Object.values(moment.answers));
  // The moment of the adult date stays in the list but without its answers, and the other one
  // keeps «Свечи». The empty list sorts first, because sort compares the lists as strings.
  expect(answers.sort()).toEqual([[], ['Свечи']]);
});

test('however often somebody comes with full hands, the other one has room', async () => {
  const [anna, boris] = await Promise.all(['Анна', 'Борис'].map((name) => server.newPhone(name)));
  if (!anna || !boris) throw new Error();
  // The id is also the title, and a second call with the same id replaces the event. That is how
  // an event is made smaller further down.
  const fill = (phone: Phone, id: string, length: number) =>
    phone.send({
      type: 'EVENT_SAVE',
      event: { id, title: id, date: '', isoDate: '2031-05-01', note: 'а'.repeat(length) },
    });
  // A copy, because the limits are changed in place and the server reads the same object.
  const usual = { ...pairLimits };
  try {
    pairLimits.lists = 20_000;
    // What finds no room with her waits in his own dialogue.
    await fill(boris, 'first', 12_000);
    await join(anna, boris);
    // The join itself succeeds. Only the event of 12,000 letters finds no room.
    expect(titlesIn((await pairOf(anna)).state).plans).toEqual([]);
    await leave(boris);
    expect(titlesIn((await pairOf(boris)).state).plans).toEqual(['first']);
    await fill(boris, 'first', 7000);
    // Cut to 7000 letters, the event comes in. After live it belongs to the pair, so it stays with
    // Анна when he leaves.
    await join(anna, boris);
    await live(anna, boris);
    await leave(boris);
    await fill(boris, 'second', 7000);
    await join(anna, boris);
    // Another 7000 letters beside the first 7000 are too many, and what was there before has
    // precedence.
    expect(titlesIn((await pairOf(anna)).state).plans).toEqual(['first']);
    await leave(boris);
    expect(titlesIn((await pairOf(boris)).state).plans).toEqual(['second']);
    await fill(anna, 'hers', 3000);
    // The event «second» is now 100 letters long, which fits beside the 7000 of «first» even
    // though she has added 3000 of her own.
    await fill(boris, 'second', 100);
    await join(anna, boris);
    expect(titlesIn((await pairOf(anna)).state).plans).toEqual(['first', 'hers', 'second']);
  } finally {
    // Written back into the same object, and in finally, so that a failed expectation does not
    // leave the small limit to the tests after this one.
    Object.assign(pairLimits, usual);
  }
});

test('who keeps the year of their birth to themselves does so in every pair', async () => {
  const [anna, boris] = await Promise.all(['Анна', 'Борис'].map((name) => server.newPhone(name)));
  if (!anna || !boris) throw new Error();
  await boris.call('profile', { birthday: '1990-02-03' });
  // The day and month are given and isoDate is left empty, which keeps the year out of the event
  // although his profile has it.
  const birthday = { id: 'b', title: 'Мой день', date: '', isoDate: '', monthDay: '02-03' } as const;
  const event = { ...birthday, recurrence: 'yearly', profileKey: 'birthday:me' } as const;
  await boris.send({ type: 'EVENT_SAVE', event });
  await join(anna, boris);
  await leave(boris);
  await join(anna, boris);
  const { sharedEvents } = (await pairOf(anna)).state;
  // For an array, toMatchObject also compares the length. A second birthday made from the profile,
  // with 1990 in it, would therefore fail as well.
  expect(sharedEvents).toMatchObject([{ isoDate: '', monthDay: '02-03', profileKey: 'birthday:partner' }]);
});

test('a couple is not greeted by a series that one of them has broken alone', async () => {
  const [anna, boris] = await Promise.all(['Анна', 'Борис'].map((name) => server.newPhone(name)));
  if (!anna || !boris) throw new Error();
  const DAY = 86_400_000;
  // Three days back, so that the days since then have gone by without a visit or a message.
  const now = Date.now() - 3 * DAY;
  await anna.send({ type: 'RUBY_VISIT', utcOffsetMinutes: 180, now });
  await anna.send({ type: 'MESSAGE', message: chatMessage({ id: 'm', createdAt: now, text: 'Жду' }), now });
  const before = (await pairOf(anna)).state;
  // Makes sure that her series really is broken before the join. Otherwise the check afterwards
  // would pass for no reason.
  expect(pairActivitySeries(before)).toMatchObject({ broken: true });
  await join(anna, boris);
  const { state } = await pairOf(boris);
  expect(pairActivitySeries(state)).toMatchObject({ count: 0, broken: false });
  // Only the series starts anew. The points she has earned alone come along unchanged.
  expect(state.pointHistory).toEqual(before.pointHistory);
});

test('an invitation tells whoever has written or answered something alone that it stays behind', async () => {
  const question = {
    id: 'q',
    gameId: 'q',
    title: 'О чём?',
    cards: [{ id: 'q', prompt: 'О чём?' }],
    index: 0,
  };
  // Each row has an action and the answer expected from the preview. The favourite has none,
  // because it comes along and nothing is left behind.
  const said: [StoreAction, string?][] = [
    [{ type: 'ACTIVITY_FAVORITE_TOGGLE', item: { kind: 'game', id: 'draw' } }],
    [{ type: 'MESSAGE', message: chatMessage({ text: 'Жду' }) }, 'talk'],
    [{ type: 'SCENARIO_ANSWER', id: 'q', cardId: 'q', person: 'me', answer: 'О море' }, 'talk'],
  ];
  const { code } = await (await server.newPhone('Борис')).call('invite_create');
  for (const [action, staysBehind] of said) {
    // A new phone for each row, so that an earlier row's message does not decide the answer for a
    // later one. The one code serves for all three, as it is only previewed.
    const anna = await server.newPhone('Анна');
    const session = { ...question, activityKind: 'question', answers: {}, createdAt: Date.now() } as const;
    // An answer needs a session to belong to, so this row starts one first under the same id.
    if (action.type === 'SCENARIO_ANSWER') await anna.send({ type: 'SCENARIO_START', session });
    await anna.send(action);
    expect((await anna.call('invite_preview', { code })).staysBehind).toBe(staysBehind);
  }
});

test('a pair that had a partner is put aside whole', async () => {
  const [anna, boris] = await server.newPair();
  const vera = await server.newPhone('Вера');
  await settleIn(anna, 'с Борисом');
  await live(boris);
  await leave(boris);
  // Whatever she made during a pair with a past counts as that pair's history, and the preview
  // says so before she accepts.
  expect(await anna.call('invite_preview', { code: (await vera.call('invite_create')).code })).toMatchObject({
    staysBehind: 'history',
  });
  await join(vera, anna);
  expect(titlesIn((await pairOf(vera)).state)).toEqual({ notes: [], wishes: [], plans: [], moments: [] });
});

test('what somebody has hidden in a pair is theirs once after leaving, and hidden from the next partner', async () => {
  const [anna, boris, vera] = await Promise.all(
    ['Анна', 'Борис', 'Вера'].map((name) => server.newPhone(name)),
  );
  if (!anna || !boris || !vera) throw new Error();
  // The ids are fixed, so a second call changes the same note and event, in title and in
  // visibility.
  const save = async (phone: Phone, title: string, visibility: 'shared' | 'private') => {
    await phone.send({ type: 'NOTE_SAVE', note: { id: 'n', title, text: title, color: '', visibility } });
    const event = { id: 'e', title, date: '', isoDate: '2031-05-01', visibility };
    await phone.send({ type: 'EVENT_SAVE', event });
  };
  const seenBy = async (phone: Phone) => {
    const { notes, plans } = titlesIn((await pairOf(phone)).state);
    return [notes, plans];
  };
  const once = (title: string) => [[title], [title]];

  await save(boris, 'Черновик', 'shared');
  await join(anna, boris);
  await save(boris, 'Тайна', 'private');
  await leave(boris);
  // One copy, with the later title. The draft he had brought into the pair must not turn up beside
  // it.
  expect(await seenBy(boris)).toEqual(once('Тайна'));
  await join(vera, boris);
  expect(await seenBy(vera)).toEqual([[], []]);
});

test("what comes along under the id of a partner's entry stands beside it", async () => {
  const [anna, boris] = await server.newPair();
  const save = (phone: Phone, title: string, visibility: 'shared' | 'private') =>
    phone.send({ type: 'NOTE_SAVE', note: { id: 'n', title, text: title, color: '', visibility } });
  await save(anna, 'Её', 'shared');
  await leave(boris);
  // He saves under the id that her note already has in the pair they shared.
  await save(boris, 'Его', 'private');
  await join(anna, boris);
  expect(titlesIn((await pairOf(boris)).state).notes).toEqual(['Его', 'Её']);
  await save(anna, 'Её новая', 'shared');
  // Her next save under 'n' still finds her own note and leaves his alone, though both came from
  // the same id.
  expect(titlesIn((await pairOf(boris)).state).notes).toEqual(['Его', 'Её новая']);
});
