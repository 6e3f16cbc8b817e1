import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { catalogueMaterials, materialCards } from '@/domain/catalogue/liveCatalogue';
import { otherPerson } from '@/domain/pair/persons';
import { Refusal } from '@/server/functions/refusal';
import type { StoreAction } from '@/store/actions';
import { forwardMessage, quoteMessage } from '@/store/dialogue/messageQuotes';
import { reducer } from '@/store/reducer';
import { drawFrom } from '@/store/testing/chances';
import { livedInState } from '@/store/testing/livedInState';
import { chatMessage } from '@/store/testing/pairState';
import { actionKinds, possibleAction } from '@/store/testing/possibleActions';
import { storeAction } from './actionShapes';

/** What has become of it on the way, by the code of the refusal; nothing when it has passed letter for letter. */
function faultOf(action: object): string[] {
  const json = JSON.stringify(action);
  try {
    return JSON.stringify(storeAction(JSON.parse(json))) === json ? [] : [`changed ${json}`];
  } catch (error) {
    if (!(error instanceof Refusal)) throw error;
    return error.code === 'INVALID_OPERATION' ? [] : [`${error.code} ${json.slice(0, 500)}`];
  }
}

test('whatever a phone can send passes as it is', () => {
  const now = Date.now();
  const draw = drawFrom('shapes');
  let state = livedInState(now);
  const sent: StoreAction[] = [];
  for (let round = 0; round < 12; round += 1) {
    for (const type of actionKinds.flat().filter((each) => each !== 'RESET' && each !== 'HYDRATE')) {
      if (draw.chance(0.4))
        state = reducer(state, { type: 'PERSON', person: otherPerson(state.activePerson) });
      const action = possibleAction(type, { state, draw, now });
      if (!action) continue;
      sent.push(action);
      state = reducer(state, action);
    }
  }
  // Screens also send back what is stored: edited, quoted or forwarded.
  for (const note of state.notes) sent.push({ type: 'NOTE_SAVE', note });
  for (const wish of state.wishes) sent.push({ type: 'WISH_SAVE', wish });
  for (const event of state.sharedEvents) sent.push({ type: 'EVENT_SAVE', event });
  for (const message of state.messages) {
    const {
      sharedNote: _note,
      sharedWish: _wish,
      ...copy
    } = forwardMessage(state, message, 'me', 'id', '12:00');
    sent.push({ type: 'MESSAGE', message: { ...copy, replyTo: quoteMessage(state, message) } });
  }
  for (const material of catalogueMaterials) {
    const { id, title } = material;
    const session = { id, gameId: id, title, createdAt: now, index: 0, answers: {} };
    sent.push({ type: 'SCENARIO_START', session: { ...session, cards: materialCards(material) } });
  }
  expect(sent.flatMap(faultOf)).toEqual([]);
});

test('what the first release sends is accepted for good', () => {
  const recorded = readFileSync(join(__dirname, 'firstRelease.jsonl'), 'utf8').trim().split('\n');
  const read = (line: string) => {
    try {
      return storeAction(JSON.parse(line));
    } catch (refusal) {
      return refusal;
    }
  };
  for (const line of recorded) expect(read(line)).toEqual(JSON.parse(line));
});

test('the most that people do is within bounds', () => {
  const stroke = `#30302E|M 0 0${' Q 100.0 100.0 101.0 101.0'.repeat(100)}`;
  const runs = [{ text: 'Привет! '.repeat(375) }];
  const document = Array.from({ length: 500 }, (_, id) => ({
    id: `${id}`,
    type: 'paragraph' as const,
    runs,
  }));
  const photos = Array.from({ length: 40 }, (_, id) => ({ id: `${id}`, uri: 'brenta-file:remote/a.jpg' }));
  const large: StoreAction[] = [
    {
      type: 'MESSAGE',
      message: chatMessage({ text: 'Привет! '.repeat(6000), drawing: Array(500).fill(stroke) }),
    },
    { type: 'NOTE_SAVE', note: { id: 'n', title: '', color: '', text: '', document } },
    { type: 'MOMENT_SAVE', source: { kind: 'own', id: 'o' }, photos },
  ];
  expect(large.flatMap(faultOf)).toEqual([]);
});

test.each([
  { type: 'INVITE', gameId: 'alias' },
  { type: 'ACTIVITY_START', kind: 'game', id: 'alias' },
  { type: 'MEMORY_CAPTION', id: 'm' },
])('$type takes no title that is longer than any entry’s', (action) => {
  expect(() => storeAction({ ...action, title: 'а'.repeat(3000) })).not.toThrow();
  expect(() => storeAction({ ...action, title: 'а'.repeat(40_000) })).toThrow('TOO_LARGE');
});

test('no address of a picture is longer than a text', () => {
  const imageUri = `https://a.example/${'a'.repeat(100_000)}`;
  const wish = { id: 'w', title: 'Каяк', subtitle: '', category: '', done: false, imageUri };
  expect(() => storeAction({ type: 'WISH_SAVE', wish })).toThrow('TOO_LARGE');
});

test.each([
  ['message', { type: 'MESSAGE', message: { ...chatMessage({ text: '' }), sticker: 'cat' } }],
  ['mood', { type: 'MOOD', mood: 'Влюблённость' }],
  ['game', { type: 'TABLE_GAME_START', id: 'g', gameId: 'chess', mode: 'two-devices' }],
])('a kind of %s that only a newer phone knows has to wait for the next server', (_kind, action) => {
  expect(() => storeAction(action)).toThrow('INVALID_OPERATION');
});

test('a field that an edit names again and again is merged once', () => {
  const event = { id: 'e', title: 'Ужин', date: '', isoDate: '2027-01-01', note: 'Стол у окна' };
  const edit = { fields: Array(100).fill('note'), words: { note: '' } };
  expect(storeAction({ type: 'EVENT_SAVE', event, edit })).toMatchObject({ edit: { fields: ['note'] } });
});

test('a field that only a newer phone knows is left out', () => {
  expect(storeAction({ type: 'MESSAGE_PIN', id: 'm', forBoth: true })).toEqual({
    type: 'MESSAGE_PIN',
    id: 'm',
  });
});
