/*
 * Checks that changes still waiting in the outbox hold back joining another pair. A made-up
 * account and outbox reach the pairing screen through their contexts, and the rest of the screen
 * is real. One mounted screen is tried twice, first with a waiting change, then with the same
 * change carrying an error.
 */
import { act, fireEvent, render, screen } from '@testing-library/react-native';
import { AccountContext, type AccountContextValue } from '@/cloud/account/useAccount';
import { createWatchedState } from '@/domain/base/watchedState';
import { emptyState } from '@/store/emptyState';
import { type Sync, SyncContext } from '@/ui/sync/syncContext';
import { CloudPairManager } from './CloudPairManager';

const unsent = { id: '1', action: { type: 'NOTIFICATIONS', enabled: true } } as const;
const press = async (name: string) =>
  act(async () => void fireEvent.press(screen.getByRole('button', { name })));

test('nobody joins another pair before this one has got everything', async () => {
  const retry = jest.fn(async () => {});
  const acceptInvite = jest.fn(async () => {});
  const onContinue = jest.fn();
  const account = {
    snapshot: { profile: { nickname: 'Соня' } },
    pendingCode: 'K7M2QX',
    timesFollowed: 1,
    previewInvite: async () => ({ nickname: 'Гриша' }),
    acceptInvite,
  } as unknown as AccountContextValue;
  const screenWith = (items: Sync['items']) => (
    <AccountContext value={account}>
      <SyncContext
        value={createWatchedState<Sync>({
          confirmedState: emptyState,
          status: { phase: 'ready', pending: items.length },
          items,
          retry,
        })}
      >
        <CloudPairManager followed onContinue={onContinue} />
      </SyncContext>
    </AccountContext>
  );
  render(screenWith([unsent]));
  // A followed code is looked up without a press. This empty `act` lets the answer of
  // `previewInvite` arrive, so that the button for accepting is there.
  await act(async () => {});
  await press('Подключиться');
  expect(screen.getByRole('alert')).toHaveTextContent(/^Дождись отправки изменений/);
  // The refusal also starts another attempt to send, so that a later press can succeed.
  expect(retry).toHaveBeenCalledTimes(1);
  expect(acceptInvite).not.toHaveBeenCalled();

  // An item with this error no longer holds back joining, so the same press now reaches
  // `acceptInvite`.
  screen.rerender(screenWith([{ ...unsent, error: 'LOCAL_MEDIA_MISSING' }]));
  await press('Подключиться');
  expect(acceptInvite).toHaveBeenCalledWith('K7M2QX');
  expect(onContinue).toHaveBeenCalledTimes(1);
});
