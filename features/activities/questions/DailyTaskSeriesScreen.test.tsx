import { act, fireEvent, screen, waitFor } from '@testing-library/react-native';
import { assignedTask, dailyTaskCatalog } from '@/domain/activities/dailyTasks';
import { questionPool } from '@/domain/recommendation/questionPool';
import { mountScreen } from '@/host/testing/mountScreen';
import { DailyTaskSeriesScreen } from './DailyTaskSeriesScreen';

// The catalogue that comes with the application has no series.
jest.mock('@/domain/activities/dailyTasks', () => {
  const actual = jest.requireActual('@/domain/activities/dailyTasks');
  return { ...actual, assignedTask: jest.fn(actual.assignedTask) };
});

const day = '2026-02-14';
const materialIds = questionPool({ customGames: [] })
  .filter((each) => each.category === 'us' && !each.answerFormat && !each.options && !each.interaction)
  .slice(0, 3)
  .map(({ id }) => id);

async function answer() {
  fireEvent.changeText(screen.getByLabelText('Твой ответ'), 'Да');
  await act(async () => fireEvent.press(screen.getByRole('button', { name: 'Отправить ответ' })));
}

test('a series moves on with each answer, opens on the first question left, and leaves out one that is gone', async () => {
  jest
    .mocked(assignedTask)
    .mockReturnValue({ ...dailyTaskCatalog[0], materialIds: ['gone', ...materialIds] });
  const series = (key: string) => <DailyTaskSeriesScreen key={key} day={day} onClose={() => {}} />;
  const app = await mountScreen(series('morning'), { reducedMotion: true });
  await answer();
  await waitFor(() => expect(screen.getByLabelText('Твой ответ')).toHaveDisplayValue(''));
  await answer();

  screen.rerender(series('evening'));
  expect(screen.getByLabelText(dailyTaskCatalog[0].title)).toHaveAccessibilityValue({ now: 2, max: 3 });
  await answer();
  const sessions = app.state().scenarioSessions.map(({ taskDay, rewardGameId }) => [taskDay, rewardGameId]);
  expect(sessions).toEqual(materialIds.map((id) => [day, id]));
  expect(screen.getByRole('button', { name: 'Открыть диалог' })).toBeOnTheScreen();
});
