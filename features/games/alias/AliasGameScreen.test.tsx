import { act, fireEvent, screen } from '@testing-library/react-native';
import type { AliasGame, TableGame } from '@/domain/records/games';
import { mountScreen } from '@/host/testing/mountScreen';
import { newAliasGame } from '@/store/games/aliasGame';
import { reducer } from '@/store/reducer';
import { pairState } from '@/store/testing/pairState';
import { GameSessionContext } from '@/ui/activity/activityContexts';
import { AliasGameScreen } from './AliasGameScreen';

const button = (name: string) => screen.getByRole('button', { name });
const press = (name: string) => act(async () => fireEvent.press(button(name)));
const pass = (ms: number) => act(() => jest.advanceTimersByTime(ms));

const dealt = newAliasGame('g', 'me');
function withGame(alias: Partial<AliasGame> = {}, fields: Partial<TableGame> = {}) {
  const start = { type: 'TABLE_GAME_START', id: 'g', gameId: 'alias', mode: 'one-device' } as const;
  const { tableGames } = reducer(pairState(), start);
  return pairState({
    tableGames: tableGames.map((game) => ({ ...game, alias: { ...dealt, ...alias }, ...fields })),
  });
}
const opened = <AliasGameScreen sessionId="g" onClose={() => {}} />;

beforeEach(() => jest.useFakeTimers());
afterEach(() => jest.useRealTimers());

test('a double tap marks one word, and the minute ends once', async () => {
  const app = await mountScreen(opened, { state: withGame() });
  await press('Начать минуту');
  const guessed = button('Угадано +1');
  const tap = (timestamp: number) => ({ nativeEvent: { timestamp, pageX: 270, pageY: 800 } });
  await act(async () => {
    fireEvent.press(guessed, tap(1000));
    fireEvent.press(guessed, tap(1050));
  });
  await act(async () => fireEvent.press(button('Угадано +1'), tap(1300)));
  pass(53_000);
  expect(screen.getByLabelText('Осталось секунд: 7')).toHaveTextContent('0:07');
  pass(7000);
  pass(2000);
  expect(screen.getByText('Угадано слов: 1')).toBeOnTheScreen();
  expect(app.actions.filter((action) => 'move' in action && action.move === 'timeout')).toHaveLength(1);
});

test('a tie is decided by who is faster in the blitz', async () => {
  const app = await mountScreen(opened, { state: withGame({ turn: 5, phase: 'turn-result' }) });
  await press('Перейти к блицу');
  for (const [ms, time, next] of [
    [12_340, '12,3', 'Дальше'],
    [4000, '4,0', 'Посмотреть результат'],
  ] as const) {
    await press('Начать блиц');
    pass(ms);
    await press('Угадано +1');
    expect(screen.getByText(`Угадано слов: 1\nВремя: ${time} с`)).toBeOnTheScreen();
    await press(next);
  }
  expect(screen.getByText('Победа: Олег')).toBeOnTheScreen();
  expect(screen.getByText('Победитель определён в блице.')).toBeOnTheScreen();
  await press('Готово');
  expect(app.state().tableGames[0]?.status).toBe('closed');
});

test.each<[string, Partial<TableGame>, string]>([
  ["the partner's game", { owner: 'partner' }, 'Правила игры'],
  ['a game that was left', { status: 'closed' }, 'Игра закончена.'],
])('the clock of %s does not run', async (_, fields, text) => {
  const turns = dealt.turns.map((turn) => ({ ...turn, startedAt: 1 }));
  const app = await mountScreen(opened, { state: withGame({ phase: 'running', turns }, fields) });
  pass(1000);
  expect(screen.getByText(text)).toBeOnTheScreen();
  expect(app.actions).toEqual([]);
});

test('of a summary the details are asked for at once', async () => {
  const watch = jest.fn(() => () => {});
  const state = withGame({}, { alias: undefined, detailsPending: true });
  await mountScreen(<GameSessionContext value={watch}>{opened}</GameSessionContext>, { state });
  expect(screen.getByText('Правила игры')).toBeOnTheScreen();
  expect(watch).toHaveBeenCalledWith('g', true);
});

test('own words are saved only when they fit, and only when they have changed', async () => {
  const app = await mountScreen(<AliasGameScreen onClose={() => {}} />, {
    state: pairState({ aliasWords: ['Сочи'] }),
  });
  const write = (text: string) => fireEvent.changeText(screen.getByPlaceholderText(/Барсик/), text);
  await press('Наши слова');
  for (const [text, counter] of [
    ['кот\n'.repeat(51), '51 / 50 · Можно добавить до 50 слов'],
    ['я'.repeat(81), '1 / 50 · Сократите строки длиннее 80 символов'],
  ] as const) {
    write(text);
    expect(screen.getByText(counter)).toBeOnTheScreen();
    expect(button('Сохранить')).toBeDisabled();
  }
  write('Сочи\n сочи \n');
  await press('Сохранить');
  expect(app.actions).toEqual([]);

  await press('Наши слова');
  write('я'.repeat(80));
  await press('Сохранить');
  expect(app.state().aliasWords).toEqual(['я'.repeat(80)]);
});

test.each([
  ['both had one word', ['Барсик', 'барсик', 'Сочи']],
  ['both wrote at the same moment', Array.from({ length: 60 }, (_, index) => `слово ${index}`)],
])('who only looks at the words is not asked, though %s', async (_how, aliasWords) => {
  await mountScreen(<AliasGameScreen onClose={() => {}} />, {
    state: pairState({ aliasWords }),
    reducedMotion: true,
  });
  await press('Наши слова');
  await act(async () => fireEvent.press(screen.getAllByRole('button', { name: 'Закрыть' }).at(-1) as never));
  expect(screen.queryByText('Сохранить слова?')).toBeNull();
});

test('who leaves with unsaved words is asked, and the words of the partner stay', async () => {
  const app = await mountScreen(<AliasGameScreen onClose={() => {}} />, {
    state: pairState({ aliasWords: ['Сочи'] }),
    reducedMotion: true,
  });
  await press('Наши слова');
  fireEvent.changeText(screen.getByPlaceholderText(/Барсик/), 'Сочи\nДача');
  app.partner({ type: 'ALIAS_WORDS_SAVE', words: ['Сочи', 'Борщ'], before: ['Сочи'] });
  // The phone has ended the application meanwhile.
  await act(async () => screen.rerender(<AliasGameScreen key="again" onClose={() => {}} />));
  await press('Наши слова');
  const pressNewest = (name: string) =>
    act(async () => fireEvent.press(screen.getAllByRole('button', { name }).at(-1) as never));
  await pressNewest('Закрыть');
  expect(screen.getByText('Сохранить слова?')).toBeOnTheScreen();
  await pressNewest('Сохранить');
  expect(app.state().aliasWords).toEqual(['Сочи', 'Дача', 'Борщ']);
});
