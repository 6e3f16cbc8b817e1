/*
 * Plays the small games and question scenarios through the whole screen, by pressing buttons as a
 * person would. `open` mounts the screen with a given state of the pair, and the tests then look
 * at the texts shown, the actions dispatched and the state that results. Several tests unmount the
 * screen and mount it again with the state that the first round left, to see what a later visit
 * finds.
 */
import { act, fireEvent, screen } from '@testing-library/react-native';
import { addDays, dayStamp } from '@/domain/base/localTime';
import type { PairState } from '@/domain/records/pairState';
import { RUBY_VERSION } from '@/domain/rewards/rubies';
import type { GameScreenProps } from '@/features/games/common/gameScreenProps';
import { mountScreen } from '@/host/testing/mountScreen';
import { coveringWindows } from '@/platform/views/coveringWindows';
import { pairState } from '@/store/testing/pairState';
import { LegacyGameScreen } from './LegacyGameScreen';

const button = (name: string) => screen.getByRole('button', { name });
/**
 * The presses go one after another, each in its own `act`, because the next button often appears
 * only after the previous press. A name that isn't on the screen makes the test fail here.
 */
const press = async (...names: string[]) => {
  for (const name of names) await act(async () => fireEvent.press(button(name)));
};
const open = (props: Omit<GameScreenProps, 'onClose'>, state: PairState = pairState()) =>
  mountScreen(<LegacyGameScreen {...props} onClose={() => {}} />, { state, reducedMotion: true });
const types = (actions: readonly { type: string }[]) => actions.map(({ type }) => type);

test('the game of a day starts without its intro, and completes the task', async () => {
  const day = dayStamp();
  const dailyTasks = { [day]: { day, taskId: 'alive', createdAt: 1, completedBy: [], answers: {} } };
  // `taskDay` is what makes the game skip its intro, so the first press can already be the one on
  // the timer.
  const app = await open({ id: 'alive', taskDay: day }, pairState({ dailyTasks }));
  await press('Запустить минуту', 'Дальше');
  // The timer can be started again on the second step, which shows that it was mounted anew.
  expect(button('Запустить минуту')).toBeOnTheScreen();
  await press('Дальше');
  // Two spaces are no idea: the button keeps the title «Сделано», and no `WISH_ADD` is among the
  // actions below.
  fireEvent.changeText(screen.getByLabelText('Наша новая идея'), '  ');
  await press('Сделано');

  expect(types(app.actions)).toEqual(['ACTIVITY_START', 'GAME_COMPLETE', 'TASK_COMPLETE']);
  expect(app.state().dailyTasks[day]?.completedBy).toEqual(['me']);
});

test('a task that ends after midnight earns nothing, and no game is named as the reason', async () => {
  // The task belongs to yesterday, while the game is finished today.
  const day = addDays(dayStamp(), -1);
  const dailyTasks = { [day]: { day, taskId: 'alive', createdAt: 1, completedBy: [], answers: {} } };
  await open({ id: 'alive', taskDay: day }, pairState({ dailyTasks, rewardCounts: { [RUBY_VERSION]: 1 } }));
  await press('Запустить минуту', 'Дальше', 'Дальше');
  fireEvent.changeText(screen.getByLabelText('Наша новая идея'), '  ');
  await press('Сделано');
  expect(screen.getByText('0')).toBeOnTheScreen();
  // The pair gets nothing because of the day of the task, so the text about one reward a day would
  // give a wrong reason.
  expect(screen.queryByText('Рубины за игры приходят раз в день.')).toBeNull();
});

test("the pair's own challenges pay the first time only", async () => {
  const own = {
    id: 'own',
    title: 'Наше',
    author: 'Аня',
    kind: 'challenges' as const,
    questions: ['Раз', 'Два'],
  };
  // The first round begins with no rewards and shows +20. The second begins with the state that
  // the first one left and shows 0.
  let state = pairState({ customGames: [own] });
  for (const points of ['+20', '0']) {
    const app = await open({ id: 'own' }, state);
    expect(screen.getByText('Ответьте на карточки по очереди.')).toBeOnTheScreen();
    await press('Начать', 'Дальше', 'Сделано');
    expect(screen.getByText('Отмечено выполненными: 2 из 2.')).toBeOnTheScreen();
    expect(screen.getByText(points)).toBeOnTheScreen();
    state = app.state();
    // The first screen has to go before the second is mounted, or the queries would find the texts
    // of both.
    screen.unmount();
  }
});

test('an open session is resumed: at once by itself, after the intro in the browser', async () => {
  const first = await open({ id: 'quiz' });
  await press('Начать');
  const state = first.state();
  expect(state.scenarioSessions).toHaveLength(1);
  screen.unmount();

  await open({ id: 'quiz' }, state);
  // The open session is enough to pass the intro: nobody has pressed «Начать» in this round.
  expect(screen.queryByRole('button', { name: 'Начать' })).toBeNull();
  screen.unmount();

  const onPlayingChange = jest.fn();
  const browsed = await open({ id: 'quiz', browsing: {}, onPlayingChange }, state);
  await press('Начать');
  // With `browsing` the intro comes back, but pressing its button takes up the open session and
  // dispatches no second start.
  expect(browsed.actions).toEqual([]);
  // The screen reports `false` while the intro is shown and `true` once the game is played. `flat`
  // joins the single arguments of these calls into one list.
  expect(onPlayingChange.mock.calls.flat()).toEqual([false, true]);
});

test('who sits before the intro while the partner begins joins their session', async () => {
  const app = await open({ id: 'quiz' });
  const cards = [{ id: 'c', prompt: 'Чай или кофе?' }];
  const session = {
    id: 's',
    gameId: 'quiz',
    title: 'Знаю тебя?',
    cards,
    index: 0,
    answers: {},
    createdAt: Date.now(),
  };
  // The session arrives after the intro has been mounted, so the press has to look at the state as
  // it is by then. Otherwise the pair would have two sessions of one quiz.
  app.partner({ type: 'SCENARIO_START', session });
  await press('Начать');
  expect(app.state().scenarioSessions.map(({ id }) => id)).toEqual(['s']);
});

test.each([
  ['quiz', /Каждый участвует со своего устройства/],
  ['story', 'Играйте вдвоём с одного телефона.'],
])('before the game «%s» the two read on how many phones it is played', async (id, hint) => {
  // The quiz gets the usual hint of the intro, and the story gets the one for a shared phone.
  await open({ id });
  expect(screen.getByText(hint)).toBeOnTheScreen();
});

test.each([
  ['guide', ['Начать'], 'Дальше', '2 / 5', 1000],
  ['alive', ['Начать'], 'Дальше', '2 / 3', 3000],
  ['story', ['Начать', 'Бежать на электричку', 'Выйти там, где соль'], 'Назад', '2 / 4', 5000],
])('a double tap in the %s passes one step', async (id, way, name, progress, time) => {
  // In the guide, one step leads from 1 to «2 / 5», and a second would show «3 / 5». In the story,
  // the two choices lead to the third step, and one step back shows «2 / 4».
  await open({ id });
  await press(...way);
  // The two taps are 200 ms apart at the same point. The button is looked up again for the second,
  // as the first may have replaced it.
  for (const timestamp of [time, time + 200]) {
    const nativeEvent = { timestamp, pageX: 180, pageY: 600 };
    await act(async () => fireEvent.press(button(name), { nativeEvent }));
  }
  expect(screen.getByText(progress)).toBeOnTheScreen();
});

test('an adult game asks who is of unknown age, and does not start for a minor', async () => {
  await open({ id: 'flirt' });
  // Age isn't known in the default state, so the intro opens, but its button waits for the
  // checkbox.
  expect(button('Начать')).toBeDisabled();
  fireEvent.press(screen.getByRole('checkbox'));
  expect(button('Начать')).toBeEnabled();
  screen.unmount();

  // `taskDay` would start the game at once. The known age of a minor has to win over it, before
  // any action is dispatched.
  const app = await open({ id: 'flirt', taskDay: dayStamp() }, pairState({ profileAges: { me: 'minor' } }));
  expect(screen.getByText('18+ скрыто')).toBeOnTheScreen();
  expect(app.actions).toEqual([]);
});

test('a drawing outlives the application, but not the game that is left', async () => {
  // The draft has the points (1, 2), (5, 6) and (9, 10), which lie on one line. The message
  // therefore needs only the start and the relative way to the end, 9 − 1 = 8 and 10 − 2 = 8: `M1
  // 2l8 8`.
  const deviceValues = { 'drawing:game': JSON.stringify(['M 1.0 2.0 Q 1.0 2.0 5.0 6.0 L 9.0 10.0']) };
  const app = await mountScreen(<LegacyGameScreen id="draw" onClose={() => {}} />, {
    deviceValues,
    reducedMotion: true,
  });
  await press('Рисовать');
  // The button is enabled without any new stroke, so the drawing was read from the device.
  expect(button('Готово')).toBeEnabled();
  await press('Готово');
  expect(app.state().messages.at(-1)?.drawing).toEqual(['M1 2l8 8']);
  // The result takes the place of the game, and the game clears its draft as it unmounts.
  expect(app.deviceValues.get('drawing:game')).toBeNull();
});

test.each([
  [undefined, true],
  [{}, false],
])('a drawing with the navigation %j asks before it is left: %j', async (browsing, asks) => {
  // An empty object still counts as navigation. The question depends on that alone, not on the
  // drawing, which is empty in both rows.
  await open({ id: 'draw', browsing });
  await press('Рисовать');
  expect(button('Готово')).toBeDisabled();
  await press('Закрыть');
  expect(screen.queryByText('Выйти из игры?') !== null).toBe(asks);
});

test.each([
  ['story', ['Искать замок дома', 'Завести шкатулку'], /Искать замок дома → Завести шкатулку/],
  ['guide', ['Дальше', 'Дальше', 'Дальше', 'Дальше'], /Пройдены все 5 шагов/],
])('the %s is played to its end under the rules of a phone', async (id, way, summary) => {
  await open({ id });
  // Four times «Дальше» and then «Сделано» make the five steps of the guide. The story needs its
  // two choices before the same last button.
  for (const name of ['Начать', ...way, 'Сделано']) await press(name);
  expect(screen.getByText(summary)).toBeOnTheScreen();
});

test('whoever was called away finds the game as it is now: ended by the partner, or over and not to be played again', async () => {
  // Imitates another screen that takes over: the windows are put away, the game unmounts, and only
  // then are the ways back called, so that the next mount can find the kept place.
  const callAway = async () => {
    const ways = await act(async () => coveringWindows.putAway(true));
    screen.unmount();
    for (const back of ways) back();
  };
  const quiz = await open({ id: 'quiz' });
  await press('Начать');
  await callAway();
  // Sets the end of the session while the person is away, as if the partner had finished it. The
  // first card must still be shown after the return.
  const scenarioSessions = quiz.state().scenarioSessions.map((session) => ({ ...session, endedAt: 1 }));
  await open({ id: 'quiz' }, { ...quiz.state(), scenarioSessions });
  expect(screen.getByText(scenarioSessions[0]?.cards[0]?.prompt ?? '')).toBeOnTheScreen();
  screen.unmount();

  const day = dayStamp();
  const dailyTasks = { [day]: { day, taskId: 'alive', createdAt: 1, completedBy: [], answers: {} } };
  const request = { id: 'alive', taskDay: day };
  const alive = await open(request, pairState({ dailyTasks }));
  await press('Дальше');
  await callAway();
  const returned = await open(request, alive.state());
  // One «Дальше» was pressed before the interruption, so one more reaches the last of the three
  // steps. A game begun anew would need two. `ACTIVITY_START` isn't dispatched a second time
  // either.
  await press('Дальше', 'Сделано');
  expect(types(returned.actions)).toEqual(['GAME_COMPLETE', 'TASK_COMPLETE']);
  await callAway();
  const over = await open(request, returned.state());
  // The finished game was called away as well, but it must not come back in a state where it could
  // be completed again.
  expect(screen.queryByRole('button', { name: 'Сделано' })).toBeNull();
  expect(over.actions).toEqual([]);
});
