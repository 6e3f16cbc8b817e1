import { act, fireEvent, screen } from '@testing-library/react-native';
import type { OutboxItem } from '@/cloud/outbox/outboxItems';
import { mountScreen } from '@/host/testing/mountScreen';
import type { Sync } from '@/ui/sync/syncContext';
import { AccountActionsSheet } from './AccountActionsSheet';

const plan = {
  pairId: 'pair',
  revision: 7,
  canLeave: true,
  deletesShared: false,
  hasShared: true,
  hasPartner: true,
};
const press = (name: string) => act(async () => void fireEvent.press(screen.getByRole('button', { name })));
const write = (word: string) => fireEvent.changeText(screen.getByLabelText('Введи слово покинуть'), word);

/** Up to the last button. */
async function aboutToLeave(sync?: Partial<Sync>) {
  const ways = {
    preview: jest.fn(async () => plan),
    execute: jest.fn(),
    onDone: jest.fn(),
    onClose: jest.fn(),
  };
  ways.execute.mockResolvedValue(undefined);
  await mountScreen(<AccountActionsSheet visible owner="anna" canLeave={false} {...ways} />, { sync });
  await press('Покинуть пару');
  await press('Продолжить');
  write('покинуть.');
  expect(screen.getByRole('button', { name: 'Покинуть пару' })).toBeDisabled();
  write(' ПОКИНУТЬ ');
  return ways;
}

test('a second try is the same request, until the plan has changed', async () => {
  const { execute, onDone } = await aboutToLeave();
  execute
    .mockRejectedValueOnce(new Error('offline'))
    .mockRejectedValueOnce(new Error('ACCOUNT_PLAN_CHANGED'));
  await press('Покинуть пару');
  expect(screen.getByRole('alert')).toHaveTextContent(/^Не удалось завершить/);
  await press('Покинуть пару');
  expect(screen.getByRole('alert')).toHaveTextContent(/^Данные пары изменились/);
  expect(onDone).not.toHaveBeenCalled();

  await press('Повторить проверку');
  await press('Продолжить');
  write('покинуть');
  await press('Покинуть пару');
  const [first, second, third] = execute.mock.calls;
  expect(first).toEqual(['leave', 'покинуть', plan, expect.any(String)]);
  expect(second).toEqual(first);
  expect(third[3]).not.toBe(first[3]);
  expect(onDone).toHaveBeenCalledTimes(1);
});

test('nobody is left to leave when both do so at once', async () => {
  const { preview, execute, onDone } = await aboutToLeave();
  execute.mockRejectedValueOnce(new Error('ACCOUNT_PLAN_CHANGED'));
  await press('Покинуть пару');
  preview.mockResolvedValueOnce({ ...plan, canLeave: false, hasPartner: false });
  await press('Повторить проверку');
  expect(onDone).toHaveBeenCalledTimes(1);
});

test.each([
  ['a change on its way holds the person back', 'sending', undefined, 0],
  ['one that will never be sent does not', 'blocked', 'LOCAL_MEDIA_MISSING', 1],
  ['nor does a read of the state', 'sending', null, 1],
] as const)('%s', async (_name, phase, error, sent) => {
  const items = error === null ? [] : [{ action: { type: 'REMINDER', id: 'pushMood' }, error } as OutboxItem];
  const retry = jest.fn(async () => {});
  const { execute } = await aboutToLeave({ items, status: { phase, pending: items.length }, retry });
  await press('Покинуть пару');
  expect(execute).toHaveBeenCalledTimes(sent);
  expect(retry).toHaveBeenCalledTimes(1 - sent);
});
