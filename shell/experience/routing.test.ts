import { dateInterestId, dateInterestText } from '@/domain/activities/dateInterest';
import { dayStamp } from '@/domain/base/localTime';
import { catalogueMaterials, materialAdult } from '@/domain/catalogue/liveCatalogue';
import type { OpenTarget } from '@/domain/dialogue/notifications';
import type { PairState } from '@/domain/records/pairState';
import type { StoreAction } from '@/store/actions';
import { chatMessage, pairState } from '@/store/testing/pairState';
import { createMainScreen, dialogueUncovered, type MainScreenView, overlayOpen } from './mainScreen';
import { createRouting } from './routing';

const answered = { personalNuances: { me: {} } } as Partial<PairState>;

function open(fields: Partial<PairState> = answered) {
  const heard = { toasts: [] as string[], actions: [] as StoreAction[], sparks: 0, cameBack: 0 };
  const screen = createMainScreen(() => {}, { any: () => false, putAway: () => [() => heard.cameBack++] });
  const pair = { state: pairState(fields) };
  const routing = createRouting(screen, () => ({
    state: pair.state,
    dispatch: (action) => heard.actions.push(action),
    toast: (text) => heard.toasts.push(text),
    markSparkOpened: () => heard.sparks++,
  }));
  return { ...routing, screen, view: screen.view, heard, pair };
}

test.each<[OpenTarget, Partial<Record<keyof MainScreenView, unknown>>]>([
  [{}, { tab: 'chat' }],
  [
    { scenarioSessionId: 'my-nuances:avoid', gameId: 'x' },
    { nuancesOpen: true, gameId: undefined },
  ],
  [
    { targetId: 'date-surprise:s1', gameId: 'x' },
    { dateSurpriseId: 's1', gameId: undefined },
  ],
  [
    { targetId: 'date-session:d1', gameId: 'x' },
    { gameId: 'x', gameOptions: { dateSessionId: 'd1' } },
  ],
  [{ targetId: 'date-session:d1' }, { tab: 'chat' }],
  [
    { targetId: 'table-game:t1', gameId: 'wish-cards-dark-2' },
    { gameOptions: { sessionId: 't1' }, browse: undefined },
  ],
  [
    { scenarioSessionId: 's', scenarioStepId: 'c', gameId: 'x' },
    { gameOptions: { sessionId: 's', stepId: 'c' } },
  ],
  [{ targetId: 'mood-proposal:1' }, { tab: 'chat', moodRequest: 1 }],
  [{ targetId: 'daily:2020-01-01' }, { taskDay: dayStamp() }],
  [
    { dateId: 'date-1', gameId: 'x' },
    { dateId: 'date-1', gameId: undefined },
  ],
  [{ gameId: 'wish-cards-dark-2' }, { gameId: undefined, browse: { collectionId: 'tabu' } }],
  [{ gameId: 'guess:g' }, { gameId: undefined, browse: { section: 'guess', startKey: 'game:guess:g' } }],
  [
    { eventKind: 'calendar', targetId: 'e', calendarDay: '2027-01-02' },
    { tab: 'games', visitedTabs: ['games', 'space'], spaceTarget: { id: 'e', calendarDay: '2027-01-02' } },
  ],
])('a notice with %j replaces what was open', (target, expected) => {
  const app = open();
  app.screen.change({ profile: true });
  app.openNotificationTarget(target);
  expect(app.view()).toMatchObject({ profile: false, ...expected });
});

test('a notice that is here before its game waits for it', () => {
  const app = open();
  const target = { targetId: 'table-game:t1', gameId: 'tic-tac-toe' };
  app.openNotice(target);
  expect(app.view()).toMatchObject({ awaited: target, gameId: undefined });
  app.openNotificationTarget(target);
  expect(app.view()).toMatchObject({ awaited: undefined, gameOptions: { sessionId: 't1' } });
  // The ids of some wishes have a prefix as well, and are still looked for as a whole.
  const wish = { eventKind: 'wish', targetId: 'activity-wish:c:2026-03-10:me' };
  app.openNotice(wish);
  expect(app.view()).toMatchObject({ awaited: wish, gameId: undefined });
  app.openNotice({ gameId: 'draw' });
  expect(app.view()).toMatchObject({ awaited: undefined, gameId: 'draw' });
});

test('a card that hides what is for adults says where to show it, and not what it is', () => {
  const app = open();
  app.openMessage(chatMessage({ from: 'system', text: '18+ скрыто', scenarioSessionId: 's' }));
  expect(app.view()).toMatchObject({ adultNote: true, gameId: undefined });
});

test('the reminder of plans leads to the next one, or to where one is made', () => {
  const plan = (id: string, isoDate: string, kind: 'plan' | 'occasion' = 'plan') => ({
    id,
    title: id,
    date: '',
    isoDate,
    kind,
  });
  const sharedEvents = [plan('later', '2999-02-01'), plan('next', '2999-01-01'), plan('past', '2020-01-01')];
  const planned = open({ sharedEvents: [plan('birthday', '2998-01-01', 'occasion'), ...sharedEvents] });
  planned.openNotificationTarget({ eventKind: 'calendar' });
  expect(planned.view().spaceTarget).toMatchObject({ kind: 'calendar', id: 'next' });

  const weekly = { ...plan('every Friday', '2020-01-03'), recurrence: 'weekly' as const };
  const repeated = open({ sharedEvents: [...sharedEvents, weekly] });
  repeated.openNotificationTarget({ eventKind: 'calendar' });
  expect(repeated.view().spaceTarget).toMatchObject({ kind: 'calendar', id: 'every Friday' });

  const free = open();
  free.openNotificationTarget({ eventKind: 'calendar' });
  expect(free.view().browse).toMatchObject({ section: 'dates' });
});

test('the card of a reminder leads to its plan, and not to the activity that is planned', () => {
  const activity = { kind: 'date', id: 'date-1' } as const;
  const app = open({
    sharedEvents: [{ id: 'dinner', title: 'Ужин', date: '', isoDate: '2020-01-03', activity }],
  });
  const plan = { eventKind: 'calendar', targetId: 'dinner', scheduledEventId: 'dinner' } as const;
  app.openMessage(chatMessage({ from: 'system', text: 'Запланировано: «Ужин».', ...plan }));
  expect(app.view()).toMatchObject({ spaceTarget: { kind: 'calendar', id: 'dinner' }, dateId: undefined });
});

test('what is gone is said so, and opens nothing', () => {
  const app = open();
  app.openTarget({ targetId: 'checkin' });
  app.openMessage(chatMessage({ from: 'system', text: 'Пора на ЧЕКАП' }));
  app.openMessage(chatMessage({ wishDigest: { author: 'me', day: '2026-01-01' } }));
  app.openSavedMoment('gone');
  expect(app.heard.toasts).toEqual([
    'Эта активность больше недоступна.',
    'Эта активность больше недоступна.',
    'Эти желания больше недоступны.',
    'Этот момент больше недоступен.',
  ]);
  expect([overlayOpen(app.view()), app.view().tab]).toEqual([false, 'games']);
});

test("the way to today's selection leads through the questionnaire and the mood", () => {
  const app = open({});
  app.screen.closeOverlays();
  app.openTask();
  app.openBrowse('spark');
  expect(app.view()).toMatchObject({ nuancesOpen: true, browse: undefined, taskDay: undefined });
  expect(app.heard).toMatchObject({ actions: [], sparks: 0 });

  app.pair.state = pairState(answered);
  app.afterNuances();
  expect(app.view()).toMatchObject({ nuancesOpen: false, sparkMoodOpen: true, browse: undefined });
  app.afterMood();
  expect(app.view()).toMatchObject({ sparkMoodOpen: false, browse: { section: 'spark', serial: 1 } });
  // The window that was closed to make way doesn't open again over the selection of cards.
  expect(app.heard).toMatchObject({ sparks: 1, cameBack: 0 });

  app.screen.close('browse');
  expect(app.heard.cameBack).toBe(1);
  app.screen.change({ sparkMoodOpen: true });
  app.afterMood();
  expect(overlayOpen(app.view())).toBe(false);
});

test('a wish for a date opens its idea, and an adult one by way of the question about that', () => {
  const dates = catalogueMaterials.filter(({ date }) => date);
  const [plain, adult] = [dates.find((date) => !materialAdult(date)), dates.find(materialAdult)];
  const app = open();
  app.openMessage(chatMessage({ text: dateInterestText(plain?.title) }));
  app.openMessage(chatMessage({ id: dateInterestId(`${adult?.id}`, '1') }));
  expect([app.view().interestDate?.id, app.view().gameId]).toEqual([plain?.id, adult?.id]);
});

test('a link to a message clears the way to the dialogue', () => {
  const app = open();
  app.openGame('alias');
  app.openContentDialogue('m1');
  expect(app.view().dialogueTarget).toEqual({ id: 'm1' });
  expect(dialogueUncovered(app.view())).toBe(true);
  app.openMoodMaterial({ kind: 'check', id: 'n1' });
  expect([app.view().spaceTarget?.kind, dialogueUncovered(app.view())]).toEqual(['note', false]);
});
