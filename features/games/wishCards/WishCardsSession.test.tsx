/*
 * Plays both decks through the real screen and the real reducer, and checks the dispatched actions
 * and the stored game. `play` prepares a game in the state that a test needs, and `Session`
 * renders it from the store, so that each move comes back to the screen. Two table tests call
 * `buyoutProblem` and `rulesParagraphs` directly, without a screen.
 */
import { fireEvent, screen, waitFor } from '@testing-library/react-native';
import type { TableGame, WishCardGame } from '@/domain/records/games';
import { mountScreen } from '@/host/testing/mountScreen';
import { newWishCardGame } from '@/store/games/wishCardGame';
import type { WishDeckId } from '@/store/games/wishDecks';
import { reducer } from '@/store/reducer';
import { useApp } from '@/store/storeContext';
import { pairState } from '@/store/testing/pairState';
import { buyoutProblem } from './darkOneStep';
import { rulesParagraphs } from './rulesParagraphs';
import { WishCardsSession } from './WishCardsSession';

const button = (name: string | RegExp) => screen.getByRole('button', { name });
const press = (name: string | RegExp) => fireEvent.press(button(name));
const type = (label: string, text: string) => fireEvent.changeText(screen.getByLabelText(label), text);

/**
 * Reads the game from the store at each render. With a fixed `game` prop the screen would never
 * show the result of a move.
 */
function Session() {
  return <WishCardsSession game={useApp().state.tableGames[0] as TableGame} onClose={() => {}} />;
}

/**
 * Starts a game through the reducer, which gives it its wager and consents, and then replaces its
 * `wish`. `changes` is a shallow merge, so a test that sets `points` has to give both scores.
 */
async function play(gameId: WishDeckId, changes: Partial<WishCardGame>) {
  const started = reducer(pairState({ profileAges: { me: 'adult', partner: 'adult' } }), {
    type: 'TABLE_GAME_START',
    id: 'game',
    gameId,
    mode: 'one-device',
    adultConsent: true,
    localConsent: true,
    wager: 'Ужин',
  });
  // The first turn always goes to `me`, so that the expected scores and turns are fixed.
  const wish = { ...newWishCardGame(gameId, 'me'), ...changes };
  const app = await mountScreen(<Session />, {
    state: { ...started, tableGames: started.tableGames.map((game) => ({ ...game, wish })) },
  });
  // `wish` is a function, because the state has to be read anew after each press.
  return { ...app, wish: () => app.state().tableGames[0]?.wish };
}

describe('«Искушение»', () => {
  test('a double tap rates one answer, once the card has left', async () => {
    const app = await play('wish-cards-dark-1', { current: 0 });
    press('Верно +4');
    press('Частично +2');
    // The press alone dispatches nothing. The rating follows when the card has moved away, and
    // until then the rules can't be opened.
    expect(app.actions).toEqual([]);
    expect(button('Правила игры')).toBeDisabled();
    await waitFor(() => expect(app.wish()?.ratings).toEqual([4, null]));
    // The second tap, on a different rating, was dropped and not queued.
    expect(app.actions).toHaveLength(1);
    press('Правила игры');
    expect(button('Понятно')).toBeOnTheScreen();
  });

  test('a slower double tap leaves the second question unread', async () => {
    const app = await play('wish-cards-dark-1', { current: 0 });
    // The time and place of each tap are given by hand, so the gaps don't depend on how fast the
    // test runs.
    const tap = (timestamp: number) =>
      fireEvent.press(button('Верно +4'), { nativeEvent: { timestamp, pageX: 180, pageY: 600 } });
    tap(1000);
    await waitFor(() => expect(app.wish()?.ratings).toEqual([4, null]));
    // Two more taps may give just one more rating, which makes two actions in all.
    tap(1600);
    tap(1900);
    await waitFor(() => expect(app.wish()?.ratings).toEqual([4, 4]));
    expect(app.actions).toHaveLength(2);
  });

  test('two ratings open the task by themselves, and only a yes finishes it', async () => {
    // Both answers are rated but the phase isn't `task` yet, which is the state that
    // `awaitsReveal` detects. No press leads on from here, so the button has to appear without
    // one.
    const app = await play('wish-cards-dark-1', { current: 0, ratings: [4, 4] });
    fireEvent.press(await screen.findByRole('button', { name: /^Выполнить/ }));
    press('Ещё нет');
    await waitFor(() => expect(screen.queryByText('Ещё нет')).not.toBeOnTheScreen());
    press(/^Выполнить/);
    // Saying «Ещё нет» must not count the task. Just the yes below raises `completed` to 1 and
    // passes the turn.
    expect(app.wish()?.completed).toBe(0);
    press('Да, выполнено');
    await waitFor(() => expect(app.wish()).toMatchObject({ completed: 1, turn: 'partner' }));
  });

  test.each(['Закончить игру', 'Закрыть'])('who leaves by «%s» is told who owes what', async (way) => {
    const history: WishCardGame['history'] = [
      { cardId: 'G1-01', by: 'me', ratings: [0, 0], skipped: false, at: 1 },
    ];
    // The partner leads by 9 to 0 and one task was done, so the loser, `me`, owes the wish.
    await play('wish-cards-dark-1', { history, completed: 1, points: { me: 0, partner: 9 } });
    press(way);
    press('Выйти из игры');
    expect(await screen.findByText('Победа – Олег')).toBeOnTheScreen();
    expect(screen.getByText('Аня выполняет желание:')).toBeOnTheScreen();
  });

  // The partner still wins by 6 to 0, but with `completed` at 0 and no history the wager isn't
  // due.
  test('a game in which no task was done leaves no debt', async () => {
    await play('wish-cards-dark-1', { points: { me: 0, partner: 6 } });
    press('Закончить игру');
    press('Выйти из игры');
    expect(await screen.findByText('Победа – Олег')).toBeOnTheScreen();
    expect(screen.queryByText(/выполняет желание/)).toBeNull();
  });

  test('a buyout goes to the partner', async () => {
    const points = { me: 12, partner: 0 };
    const app = await play('wish-cards-dark-1', { current: 0, phase: 'task', ratings: [4, 0], points });
    press('Откупиться');
    // 13 is more than the 12 points that the payer has. The 5 typed next are taken from 12, which
    // leaves 7, and go to the partner.
    type('Количество баллов для откупа', '13');
    expect(button('Подтвердить')).toBeDisabled();
    type('Количество баллов для откупа', '5');
    press('Подтвердить');
    await waitFor(() => expect(app.wish()?.points).toEqual({ me: 7, partner: 5 }));
  });

  // An empty account is reported before anything is typed, while an empty field is no problem when
  // there are points. «1e1» must not pass as ten. A partner with 9995 points can't take 5, which
  // would make 10000, but can take 4, which makes exactly 9999, and the space before the digit
  // does no harm.
  test.each([
    [0, 0, '', 'Недостаточно баллов'],
    [12, 0, '13', 'Недостаточно баллов'],
    [12, 0, '0', 'Введи целое число от 1 до 12'],
    [12, 0, '1e1', 'Введи целое число от 1 до 12'],
    [12, 9995, '5', 'Счёт партнёра достигнет лимита 9999'],
    [12, 9995, ' 4', undefined],
    [12, 0, '', undefined],
  ])('a buyout at %i : %i of «%s»', (me, partner, text, problem) => {
    expect(buyoutProblem({ me, partner }, 'me', text)).toBe(problem);
  });
});

test('«Табу»: the ledger keeps to the range, and twenty points buy a scene', async () => {
  const app = await play('wish-cards-dark-2', { points: { me: 19, partner: 9998 } });
  expect(button('Выбрать желание · 20 баллов')).toBeDisabled();
  press('Баллы игры');
  type('Сумма игровых баллов для передачи', '2');
  // The partner has 9998 points, so 2 more would exceed the limit of 9999.
  expect(button('Передать баллы')).toBeDisabled();
  press('Олег · 9998');
  press('+4');
  press('Передать баллы');
  // The partner's 9998 + 4 stops at 9999. The 2 points still in the field then go from the partner
  // to `me`: 9999 - 2 = 9997 and 19 + 2 = 21.
  expect(app.wish()?.points).toEqual({ me: 21, partner: 9997 });
  press('Готово');
  // The ledger has to be gone before the test goes on with the game's own buttons.
  await waitFor(() => expect(screen.queryByText('Уточнить счёт')).not.toBeOnTheScreen());

  press('Выбрать желание · 20 баллов');
  fireEvent.press(screen.getByRole('radio', { name: 'Т♠' }));
  press('Предложить · 20 баллов');
  // The price of 20 leaves 1 of the 21 points, and the turn passes with the purchase.
  expect(app.wish()).toMatchObject({ turn: 'partner', purchased: true, points: { me: 1 } });
});

test('the rules of an old game lose the former name, and what the first part never had', () => {
  const rules =
    'DARK 1\n\n ПРАВИЛА ИГРЫ\nКак получить баллы:\n1. ОТВЕТЫ\n2. За ответ\n3.  На покупку желаний';
  // `slice` drops the paragraph about the wager, which is added to all rules. Blank lines vanish,
  // and so does the third item, about purchases. «1. ОТВЕТЫ» is a heading because three capitals
  // follow the number, while «2. За ответ» has just one and stays body text.
  expect(rulesParagraphs(rules, 1).slice(0, -1)).toEqual([
    { text: 'Искушение', level: 'heading' },
    { text: 'Правила игры', level: 'heading' },
    { text: 'Как получить баллы:', level: 'subheading' },
    { text: '1. ОТВЕТЫ', level: 'heading' },
    { text: '2. За ответ', level: 'body' },
  ]);
  // The second part keeps the item about purchases. It is the last but one, before the wager, and
  // its inner double space stays, since lines are trimmed just at their ends.
  expect(rulesParagraphs(rules, 2).at(-2)?.text).toBe('3.  На покупку желаний');
});
