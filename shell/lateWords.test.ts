import type { OutboxItem } from '@/cloud/outbox/outboxItems';
import { outboxKey } from '@/cloud/outbox/outboxKey';
import type { RemoteStore } from '@/cloud/remote/remoteStore';
import { memoryStorage } from '@/platform/testing/memoryStorage';
import type { StoreAction } from '@/store/actions';
import { chatMessage } from '@/store/testing/pairState';
import { sendLateWords } from './lateWords';

const say = (id: string): StoreAction => ({ type: 'MESSAGE', message: chatMessage({ id }) });

test('what was said in another pair is sent there, and what was taken back or comes too late is not', async () => {
  const left: Record<string, StoreAction[]> = {
    past: [
      say('love'),
      say('hate'),
      { type: 'MESSAGE_DELETE', id: 'hate' },
      { type: 'WISH_TOGGLE', id: 'sea' },
    ],
    closed: [say('one'), say('two')],
    now: [say('here')],
  };
  const items = Object.entries(left).flatMap(([pairId, actions]) =>
    actions.map((action, place): [string, string] => {
      const item: OutboxItem = { id: `${pairId} ${place}`, action, place };
      return [`${outboxKey({ userId: 'anna', pairId })}:item:${item.id}`, JSON.stringify(item)];
    }),
  );
  const storage = memoryStorage(Object.fromEntries(items));
  const asked: string[] = [];
  const remote = {
    userId: 'anna',
    pairId: 'now',
    uploadAction: async (action: StoreAction) => action,
    sendToPast: async (_: string, id: string) => {
      asked.push(id);
      if (id.startsWith('closed')) throw new Error('PAIR_CHANGED');
    },
  } as unknown as RemoteStore;
  await sendLateWords(storage, remote);
  expect(asked).toEqual(['past 0', 'closed 0']);
  expect(await storage.keys()).toHaveLength(items.length - 1);
});
