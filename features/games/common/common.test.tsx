import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { speak, stop } from 'expo-speech';
import { useState } from 'react';
import { AccessibilityInfo } from 'react-native';
import { gameRules } from '@/features/games/texts/gameRules';
import { gameWagers } from '@/features/games/texts/wagers';
import { mountScreen } from '@/host/testing/mountScreen';
import { awake } from '@/platform/testing/phone/services';
import { turnTo } from '@/platform/testing/phone/system';
import { pairState } from '@/store/testing/pairState';
import { Button } from '@/ui/kit/Button';
import { Sheet } from '@/ui/sheet/Sheet';
import { AudioControls } from './AudioControls';
import { GameRulesContent } from './GameRulesContent';
import { GameScoreRow } from './GameScoreRow';
import { GameStatusSheet } from './GameStatusSheet';
import { GameWagerSetup } from './GameWagerSetup';
import { useGameExit } from './useGameExit';

const button = (name: string) => screen.getByRole('button', { name });
const press = (name: string) => fireEvent.press(button(name));

afterEach(() => jest.clearAllMocks());

test('another speed begins the reading anew, and the end of the old one does not end it', async () => {
  await mountScreen(<AudioControls text="Вдох" />);
  press('Прослушать пояснение');
  fireEvent.press(screen.getByRole('radio', { name: 'Скорость ×1,5' }));
  const [first, second] = jest.mocked(speak).mock.calls.map(([, options]) => options);
  expect([first?.rate, second?.rate, second?.language]).toEqual([1, 1.5, 'ru-RU']);

  act(() => void first?.onError?.(new Error('interrupted')));
  expect(button('Остановить аудио')).toBeOnTheScreen();
  act(() => void second?.onDone?.());
  press('Прослушать пояснение');

  jest.mocked(stop).mockClear();
  screen.unmount();
  expect(stop).toHaveBeenCalled();
});

test('a phone without a voice says so, and none reads on in the pocket', async () => {
  jest.useFakeTimers();
  await mountScreen(<AudioControls text="Вдох" />);
  press('Прослушать пояснение');
  act(() => jest.advanceTimersByTime(10_000));
  expect(screen.getByText('Телефон не читает вслух')).toBeOnTheScreen();

  press('Телефон не читает вслух. Прослушать пояснение');
  act(() => void jest.mocked(speak).mock.lastCall?.[1]?.onStart?.());
  await act(async () => jest.advanceTimersByTime(10_000));
  expect(button('Остановить аудио')).toBeOnTheScreen();
  expect(awake.size).toBe(1);
  jest.mocked(stop).mockClear();
  turnTo('background');
  await act(async () => {});
  expect(stop).toHaveBeenCalled();
  expect(awake.size).toBe(0);
  expect(button('Прослушать пояснение')).toBeOnTheScreen();
  turnTo('active');
  jest.useRealTimers();
});

test('the rules call the partner by name', async () => {
  await mountScreen(<GameRulesContent text={gameRules('guess') ?? ''} minutes="5 мин" adult />);
  expect(screen.getByText(/Олег угадывает твой ответ/)).toBeOnTheScreen();
  expect(screen.getByText('5 мин · 18+')).toBeOnTheScreen();
});

function Game({ guard, tell }: { guard: boolean; tell: (event: string) => void }) {
  const { closeHandle, beforeClose, requestClose, confirmation } = useGameExit(guard, () => tell('exit'));
  return (
    <Sheet visible full closeHandle={closeHandle} beforeClose={beforeClose} onClose={() => tell('close')}>
      <Button title="Закончить игру" onPress={requestClose} />
      {confirmation}
    </Sheet>
  );
}

describe('leaving a game', () => {
  async function mountGame(guard: boolean) {
    const happened: string[] = [];
    await mountScreen(<Game guard={guard} tell={(event) => happened.push(event)} />);
    return happened;
  }

  test('with nothing to lose, it just closes', async () => {
    const happened = await mountGame(false);
    press('Закончить игру');
    await waitFor(() => expect(happened).toEqual(['close']));
  });

  test('one may stay, is asked again, and leaves once however often one presses', async () => {
    const happened = await mountGame(true);
    press('Закончить игру');
    press('Остаться в игре');
    await waitFor(() => expect(screen.queryByText('Выйти из игры?')).toBeNull());
    expect(happened).toEqual([]);

    press('Закрыть');
    const leave = button('Выйти из игры');
    fireEvent.press(leave);
    fireEvent.press(leave);
    await waitFor(() => expect(happened).toEqual(['close', 'exit']));
  });
});

test('of two buttons of a status sheet the first counts, in place of its closing', async () => {
  const happened: string[] = [];
  await mountScreen(
    <GameStatusSheet title="Ждём" description="Скоро" iconInTitle onClose={() => happened.push('close')}>
      {(dismissThen) =>
        ['Диалог', 'Отмена'].map((title) => (
          <Button key={title} title={title} onPress={() => dismissThen(() => happened.push(title))} />
        ))
      }
    </GameStatusSheet>,
  );
  const buttons = [button('Диалог'), button('Отмена')];
  for (const each of buttons) fireEvent.press(each);
  await waitFor(() => expect(happened).toEqual(['Диалог']));
});

test('a score stays with its person on the phone of the other one', async () => {
  const state = pairState({ activePerson: 'partner' });
  await mountScreen(<GameScoreRow scores={{ me: 0, partner: 2 }} />, { state });
  screen.rerender(<GameScoreRow scores={{ me: 1, partner: 2 }} />);
  expect(screen.getAllByLabelText(/счёт/).map(({ props }) => props['aria-label'])).toEqual([
    'Аня – счёт: 1',
    'Олег – счёт: 2',
  ]);
});

function Setup({ onStart }: { onStart: (wager: string) => void }) {
  const [value, setValue] = useState('  ');
  return (
    <GameWagerSetup title="Игра" value={value} onChange={setValue} onStart={onStart} onClose={() => {}} />
  );
}

test.each([
  ['both want 18+', 'allowed', 'intimate'],
  ['one of them has 18+ switched off', 'blocked', 'treats'],
] as const)('a wager is written, or drawn where %s', async (_, partner, category) => {
  const onStart = jest.fn();
  await mountScreen(<Setup onStart={onStart} />, {
    state: pairState({
      profileAges: { me: 'adult' },
      activitySpark: { adult: { me: 'ask', partner }, recent: { me: [], partner: [] } },
    }),
  });
  expect(button('Начать игру')).toBeDisabled();

  const random = jest.spyOn(Math, 'random').mockReturnValue(0.9999);
  press('Рандомное желание');
  random.mockRestore();
  const drawn = gameWagers.findLast((wager) => wager.category === category)?.text;
  expect(AccessibilityInfo.announceForAccessibility).toHaveBeenLastCalledWith(drawn);
  press('Начать игру');
  fireEvent.changeText(screen.getByLabelText('Что выполнит проигравший?'), ' Чай ');
  press('Начать игру');
  press('Играть без желания');
  expect(onStart.mock.calls.flat()).toEqual([drawn, 'Чай', '']);
});
