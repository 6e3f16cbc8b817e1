import { pairState } from '@/store/testing/pairState';
import { run } from '@/store/testing/run';
import { readAction } from './incomingAction';

test('an answer from a phone whose clock runs ahead is reworded and taken back like any other', () => {
  const now = Date.UTC(2026, 1, 14, 12);
  const ahead = now + 3_600_000;
  const place = { id: 'question:a', cardId: 'a', person: 'me' };
  const session = { id: place.id, gameId: 'g', title: 'Вопрос', createdAt: now, activityKind: 'question' };
  const cards = [{ id: 'a', prompt: 'Кофе или чай?' }];
  const asked = run(pairState(), { type: 'SCENARIO_START', session: { ...session, cards } });
  const actions = [
    { type: 'SCENARIO_ANSWER', ...place, answer: 'Чай', now: ahead },
    { type: 'SCENARIO_ANSWER', ...place, answer: 'Кофе', change: true, givenAt: ahead, now: ahead + 1 },
    { type: 'MESSAGE_DELETE', id: 'scenario:question:a:a', withdraws: { ...place, givenAt: ahead + 1 } },
  ].map((action, index) => readAction(action, 'me', now + index).action);
  const answersAfter = (count: number) =>
    run(asked, ...actions.slice(0, count)).scenarioSessions.map(({ answers }) => answers.a);
  expect([1, 2, 3].map(answersAfter)).toEqual([[{ me: 'Чай' }], [{ me: 'Кофе' }], [undefined]]);
});
