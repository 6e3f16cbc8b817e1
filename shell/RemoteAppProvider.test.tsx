/*
 * Drives the provider with a remote store whose first `restore` fails, and follows it from the
 * error message through a retry to the children.
 */
import { act, fireEvent, screen } from '@testing-library/react-native';
import { Text } from 'react-native';
import type { RemoteStore } from '@/cloud/remote/remoteStore';
import type { PairState } from '@/domain/records/pairState';
import { mountScreen } from '@/host/testing/mountScreen';
import { pairState } from '@/store/testing/pairState';
import { RemoteAppProvider } from './RemoteAppProvider';

test('after a start that fails, people can try again or sign out', async () => {
  const seed = pairState();
  // Replaced by the resolver of the pending promise when `restore` runs its implementation; the
  // rejected first call doesn't reach that.
  let restored = (_state: PairState) => {};
  const restore = jest
    .fn(() => new Promise<PairState>((resolve) => (restored = resolve)))
    .mockRejectedValueOnce(new Error('broken'));
  const remote = { userId: 'anna', pairId: 'pair', person: 'me', restore } as unknown as RemoteStore;
  Object.assign(remote, { read: async () => seed, subscribe: () => () => {} });
  const { account } = await mountScreen(
    <RemoteAppProvider remote={remote} seed={seed}>
      <Text>Диалог</Text>
    </RemoteAppProvider>,
  );
  const press = (name: string) => act(async () => fireEvent.press(screen.getByRole('button', { name })));

  expect(screen.getByRole('alert')).toHaveTextContent(/^Не удалось прочитать очередь отправки\./);
  await press('Выйти из аккаунта');
  // The mocked sign-out changes nothing on the screen, so the retry button is still there to
  // press.
  expect(account.signOut).toHaveBeenCalledTimes(1);

  await press('Попробовать ещё раз');
  expect(screen.queryByRole('alert')).toBeNull();
  expect(screen.getByRole('progressbar')).toHaveAccessibleName('Загружаем Kerno');
  // Until now the second `restore` was pending, which kept the progress bar up; with its answer
  // the children mount.
  await act(async () => restored(seed));
  expect(await screen.findByText('Диалог')).toBeVisible();
});
