import type { OutboxItem, SyncPhase } from '@/cloud/outbox/outboxItems';
import { accountSnapshot } from '@/cloud/testing/accountSnapshot';
import { aiConsentPreferences, emptyAiPreferences } from '@/domain/ai/aiConsent';
import type { AiCard } from '@/domain/records/ai';
import { memoryStorage } from '@/platform/testing/memoryStorage';
import type { CloudCall } from '@/store/functionContract';
import { chatMessage, pairState } from '@/store/testing/pairState';
import { aiTexts } from './aiFailures';
import { aiGate } from './aiGate';
import { createAiSelection } from './aiSelection';

const all = aiConsentPreferences(emptyAiPreferences(), true);
const agreed = pairState({ aiSelectionAvailable: true, aiPreferences: { me: all, partner: all } });
const gateOf = (phase: SyncPhase, items: OutboxItem[] = [], state = agreed) =>
  aiGate(state, state, phase, items);
const KEY = 'brenta-ai-generation:anna:pair';

function openSheet(
  answer: () => unknown = () => ({ snapshot: accountSnapshot() }),
  storage = memoryStorage(),
) {
  const around = {
    gate: gateOf('ready'),
    batchTime: 0,
    giveConsent: jest.fn(),
    retryOutbox: jest.fn(),
    acceptSnapshot: jest.fn(),
    refresh: jest.fn(),
  };
  const asked: unknown[] = [];
  const call = (async (operation: string, sent: { requestId?: string }) => {
    if (operation === 'ai_status') return { configured: true };
    asked.push(sent.requestId);
    return answer();
  }) as CloudCall;
  const selection = createAiSelection({ userId: 'anna', pairId: 'pair', call, storage }, () => around);
  return { ...selection, close: selection.start(), around, asked, storage };
}

test('a batch that came after the sheet was closed is asked for again by the same id', async () => {
  const first = openSheet(() => {
    first.close();
    return { snapshot: accountSnapshot() };
  });
  await first.generate();
  expect(first.around.acceptSnapshot).not.toHaveBeenCalled();

  const second = openSheet(undefined, first.storage);
  await Promise.all([second.generate(), second.generate()]);
  expect(second.asked).toEqual(first.asked);
  expect(second.around.acceptSnapshot).toHaveBeenCalledTimes(1);
  expect(await second.storage.getItem(KEY)).toBeNull();
});

test('the button stays busy until the new cards are in the state', async () => {
  const aiCards = [{ createdAt: 2000 }] as AiCard[];
  const sheet = openSheet(() => ({ snapshot: accountSnapshot({ state: { ...agreed, aiCards } }) }));
  await sheet.generate();
  sheet.batchArrived(1000);
  await sheet.generate();
  expect([sheet.view().awaitedBatch, sheet.asked.length]).toEqual([2000, 1]);
  sheet.batchArrived(2000);
  expect(sheet.view().awaitedBatch).toBeUndefined();
  sheet.close();
});

test.each<[string, () => unknown, RegExp]>([
  ['a refusal', () => Promise.reject(new Error('AI_DAILY_LIMIT')), /Продолжим завтра/],
  ['an unknown one', () => Promise.reject(new Error('constructor')), /Проверь соединение/],
  [
    'the batch of another pair',
    () => ({ snapshot: accountSnapshot({ pair: undefined }) }),
    /Проверь соединение/,
  ],
])('%s is said, and nothing is taken in', async (_, answer, text) => {
  const sheet = openSheet(answer);
  await sheet.generate();
  expect(sheet.view()).toMatchObject({ generating: false, error: expect.stringMatching(text) });
  expect(sheet.around.acceptSnapshot).not.toHaveBeenCalled();
  expect(await sheet.storage.getItem(KEY)).toBe(sheet.asked[0]);
});

test('consent that is withdrawn while the server writes keeps the batch out', async () => {
  const sheet = openSheet(() => {
    sheet.around.gate = gateOf('ready', [], { ...agreed, aiPreferences: { me: all } });
    return { snapshot: accountSnapshot() };
  });
  await sheet.generate();
  expect(sheet.around.acceptSnapshot).not.toHaveBeenCalled();
});

const item = (error?: string): OutboxItem => ({
  id: '1',
  action: { type: 'MESSAGE', message: chatMessage() },
  error,
});

test.each<[string, SyncPhase, OutboxItem[], number]>([
  ['a read of the state', 'sending', [], 1],
  ['a photo that is lost for good', 'blocked', [item('LOCAL_MEDIA_MISSING')], 1],
  ['a message on its way', 'sending', [item()], 0],
])('%s between the press and the request', async (_, phase, items, requests) => {
  const sheet = openSheet();
  const done = sheet.generate();
  sheet.around.gate = gateOf(phase, items);
  await done;
  expect(sheet.asked).toHaveLength(requests);
});

test('a read of the state leaves the button on', () => {
  expect([gateOf('sending').phase, gateOf('sending', [item()]).phase]).toEqual(['ready', 'sending']);
});

test('the word about the connection goes when that is back', async () => {
  const sheet = openSheet();
  sheet.around.gate = gateOf('offline');
  sheet.follow(sheet.around.gate);
  await sheet.generate();
  expect(sheet.view().error).toBe(aiTexts.NETWORK_UNAVAILABLE);
  sheet.follow(gateOf('ready'));
  expect(sheet.view().error).toBe('');
});
