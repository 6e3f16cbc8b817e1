/*
 * Plays the sheet for the task of a day and the screen for a single task through their visible
 * texts and buttons. `openDay` mounts the sheet on a state that holds just one day's record, and
 * the partner's moves are sent in through the mounted app.
 */
import { fireEvent, screen } from '@testing-library/react-native';
import { dayStamp } from '@/domain/base/localTime';
import type { DailyTaskRecord } from '@/domain/records/tasks';
import { mountScreen } from '@/host/testing/mountScreen';
import { pairState } from '@/store/testing/pairState';
import { DailyTaskSheet } from './DailyTaskSheet';
import { TaskActivityScreen } from './TaskActivityScreen';

const button = (name: string) => screen.getByRole('button', { name });
/**
 * Taken once, so the records and the expectations name the same day.
 */
const today = dayStamp();

/**
 * Files the record under its own day, with nobody having answered. A test overrides only the
 * fields it is about.
 */
async function openDay(taskId: string, { day = today, ...more }: Partial<DailyTaskRecord> = {}) {
  const record = { day, taskId, createdAt: 1, completedBy: [], answers: {}, ...more };
  const onGame = jest.fn();
  const app = await mountScreen(<DailyTaskSheet day={day} onClose={() => {}} onGame={onGame} />, {
    state: pairState({ dailyTasks: { [day]: record } }),
  });
  return { ...app, onGame };
}

// '  ча ' has five characters but two after trimming, which is too few. 'чай' has three and
// passes.
test('an answer needs three letters, and is waited on until the partner has answered too', async () => {
  const app = await openDay('want');
  fireEvent.press(button('Начать'));
  fireEvent.changeText(screen.getByLabelText('Ответ на задание'), '  ча ');
  expect(button('Сделано')).toBeDisabled();
  fireEvent.changeText(screen.getByLabelText('Ответ на задание'), 'чай');
  // The phone has ended the application meanwhile.
  screen.rerender(<DailyTaskSheet key="again" day={today} onClose={() => {}} onGame={() => {}} />);
  // The new key has mounted the sheet afresh, so the intro is back. Nothing is typed from here on:
  // the button works only if 'чай' came back from the stored draft.
  fireEvent.press(button('Начать'));
  fireEvent.press(button('Сделано'));
  expect(screen.getByText('Твой ответ сохранён. Ждём ответ партнёра.')).toBeOnTheScreen();

  // The partner's answer ends the waiting but isn't shown yet, as the sheet needs the confirmed
  // state for that.
  app.partner({ type: 'TASK_COMPLETE', day: today, answer: 'кофе' });
  expect(screen.getByText('Твой ответ сохранён.')).toBeOnTheScreen();
});

test('without rubies a game is handed over by its intro', async () => {
  const { onGame } = await openDay('choice');
  expect(onGame).not.toHaveBeenCalled();
  fireEvent.press(button('Начать'));
  // The task 'choice' belongs to the game 'match'. Comparing all calls also proves that it was
  // opened once.
  expect(onGame.mock.calls).toEqual([['match', today]]);
});

test.each<[Partial<DailyTaskRecord>, string]>([
  [{}, 'Этот шаг остался в истории.'],
  [{ completedBy: ['partner', 'me'], answers: { me: 'Смех', partner: 'Ямочки' } }, 'Ямочки'],
])('a past day with %j', async (record, text) => {
  // Nobody's answer leads to the line about history, while answers of both are still shown for a
  // past day.
  await openDay('notice', { day: '2024-01-01', ...record });
  expect(screen.getByText(text)).toBeOnTheScreen();
});

test('a fixed task is played as a card, and an unknown one says so', async () => {
  const onPlayingChange = jest.fn();
  await mountScreen(<TaskActivityScreen id="notice" onPlayingChange={onPlayingChange} onClose={() => {}} />);
  fireEvent.press(button('Начать'));
  // False comes from mounting with the intro, true from starting.
  expect(onPlayingChange.mock.calls.flat()).toEqual([false, true]);
  // Another key is needed, so that the second task doesn't inherit the started state of the first.
  screen.rerender(<TaskActivityScreen key="other" id="gone" onClose={() => {}} />);
  expect(screen.getByText('Активность недоступна')).toBeOnTheScreen();
});
