/*
 * Mounts `AwaitedTarget` with a request to the server that stays open until the test answers it,
 * and checks both ways in which waiting ends: the record arrives, or the answer does.
 */
import { act, screen } from '@testing-library/react-native';
import type { OpenTarget } from '@/domain/dialogue/notifications';
import { mountScreen } from '@/host/testing/mountScreen';
import { AwaitedTarget } from './AwaitedTarget';

const target: OpenTarget = { targetId: 'table-game:t', gameId: 'tic-tac-toe' };

async function called() {
  let answer = () => {};
  const ask = () =>
    new Promise<void>((resolve) => {
      answer = resolve;
    });
  const onArrived = jest.fn();
  const element = <AwaitedTarget target={target} onArrived={onArrived} onClose={() => {}} />;
  const app = await mountScreen(element, { sync: { ask } });
  expect(screen.getByText('Загружаем…')).toBeOnTheScreen();
  expect(onArrived).not.toHaveBeenCalled();
  // Looks up `answer` only when called, since asking has replaced the empty function by then.
  return { app, onArrived, answer: () => act(async () => answer()) };
}

test('what a notice calls to opens as soon as it arrives', async () => {
  const { app, onArrived } = await called();
  // The request is still open here, so only the record itself can end the waiting.
  app.partner({ type: 'TABLE_GAME_START', id: 't', gameId: 'tic-tac-toe', mode: 'two-devices' });
  expect(onArrived).toHaveBeenCalledWith(target);
});

test('what the server does not have either opens all the same, and says so itself', async () => {
  const { onArrived, answer } = await called();
  await answer();
  expect(onArrived).toHaveBeenCalledWith(target);
});
