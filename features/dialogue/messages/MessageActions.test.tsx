import { act, fireEvent, screen } from '@testing-library/react-native';
import { mountScreen } from '@/host/testing/mountScreen';
import { reducer } from '@/store/rootReducer';
import { pairState } from '@/store/testing/pairState';
import { MessageActions } from './MessageActions';

test.each([
  ['waits for the partner', undefined],
  ['was for the partner alone', 'one-way'],
] as const)('whoever deletes an answer that %s finds nothing of it in its card', async (_, interaction) => {
  const place = { id: 's', cardId: 'a', person: 'me' } as const;
  const session = {
    ...{ id: 's', gameId: 'g', title: '', createdAt: 1, index: 0, answers: {}, interaction },
    ...{ activityKind: 'question' as const, cards: [{ id: 'a', prompt: 'Кофе или чай?' }] },
  };
  const begun = reducer(pairState(), { type: 'SCENARIO_START', session });
  const state = reducer(begun, { type: 'SCENARIO_ANSWER', ...place, answer: 'Чай', now: 2 });
  const [message] = state.messages;
  const nothing = () => {};
  const actions = { onClose: nothing, onReply: nothing, onSent: nothing, onSaveMoment: nothing };
  const app = await mountScreen(<MessageActions message={message} {...actions} />, {
    state,
    // The card was closed before the answer had arrived.
    deviceValues: { 'draft:session:s:a': 'Чай' },
    reducedMotion: true,
  });
  for (const name of ['Удалить', 'Удалить сообщение']) {
    await act(async () => fireEvent.press(screen.getByRole('button', { name })));
  }
  expect(app.actions).toMatchObject([
    { type: 'MESSAGE_DELETE', withdraws: { ...place, givenAt: 2 } },
    { type: 'QUESTION_DRAFT', key: 'session:s:a', text: '' },
  ]);
  expect(app.toasts).toEqual(['Сообщение удалено.']);
});
