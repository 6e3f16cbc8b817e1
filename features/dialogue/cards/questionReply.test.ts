import type { PairState } from '@/domain/records/pairState';
import { pairState } from '@/store/testing/pairState';
import { questionReply } from './questionReply';
import { answer, ask, by } from './testing/events';

const card = { id: 'q', prompt: 'Море или горы?' };
const asked = (...question: Parameters<typeof ask>) => by(pairState(), 'partner', ask(...question));
const reply = (state: PairState, text = 'Море') => questionReply(state, state.messages[0], text);
const open = asked(card);

test('a reply to an open question is its answer, without the blanks around', () => {
  expect(reply(open, '  Море\n')).toEqual({ kind: 'answer', action: answer('me', 'q', 'Море') });
});

const changed = (message: object, session: object = {}) => ({
  ...open,
  messages: open.messages.map((each) => ({ ...each, ...message })),
  scenarioSessions: open.scenarioSessions.map((each) => ({ ...each, ...session })),
});

test.each([
  ['no quote', pairState()],
  ['a forwarded copy', changed({ forwardedFrom: { from: 'system', time: '12:00' } })],
  ['one of several cards', changed({}, { cards: [card, { id: 'next', prompt: 'Почему?' }] })],
  ['an agreement', changed({}, { cards: [{ ...card, agreement: true }] })],
  ['a session that has ended', changed({}, { endedAt: 1 })],
  ['an answered question', by(open, 'me', answer('me', 'q', 'Горы'))],
  [
    'a skipped question',
    by(open, 'partner', { type: 'SCENARIO_SKIP', id: 'q', cardId: 'q', person: 'partner' }),
  ],
])('%s leaves the text a message', (_, state) => {
  expect(reply(state)).toEqual({ kind: 'message' });
});

test.each([
  [changed({}, { questionCategory: 'sex' }), 'Море', 'Включи «Показывать 18+» в профиле.'],
  [open, 'я'.repeat(3001), 'Ответ должен быть не длиннее 3000 символов.'],
  [
    asked({ ...card, options: ['Море', 'Горы'] }),
    'Лес',
    'Для этого вопроса нужен другой формат ответа. Открой карточку.',
  ],
])('a reply that cannot be the answer is refused (%#)', (state, text, reason) => {
  expect(reply(state, text)).toEqual({ kind: 'blocked', reason });
});
