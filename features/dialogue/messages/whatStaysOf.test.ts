/*
 * Checks which sentence tells a person what remains after a message is deleted. One shared state
 * holds a message for each case, and both the deletion and the partner's actions are run through
 * the store's own code. Each case is tried twice: with the thing still there, and after the
 * partner has ended it.
 */
import type { ChatMessage } from '@/domain/records/dialogue';
import { rubyDay } from '@/domain/rewards/rubies';
import { memoryOfMessage } from '@/domain/space/memories';
import { answer, by, eventMessage, everyEvent, feel } from '@/features/dialogue/cards/testing/events';
import { wish } from '@/features/space/wishes/testing/wish';
import type { StoreAction } from '@/store/actions';
import { reduceDialogue } from '@/store/dialogue/dialogueReducer';
import { chatMessage, pairState } from '@/store/testing/pairState';
import { whatStaysOf } from './whatStaysOf';

const note = { id: 'n', title: 'Сюрприз', text: '', color: '#ffffff', owner: 'partner' as const };
const photo = chatMessage({ id: 'photo', from: 'partner', text: '', imageUri: 'https://a.example/a.jpg' });
/**
 * The tests share this state and derive new ones from it, so no case may change it in place.
 */
const state = by(
  everyEvent(pairState()),
  'partner',
  feel('partner', 'Грустно'),
  { type: 'NOTE_SAVE', note },
  { type: 'WISH_SAVE', wish: wish() },
  { type: 'MESSAGE', message: photo },
);

// Each row has the start of a message id, the expected sentence, and the partner's action after
// which nothing stays. A note can end in two ways, by deletion or by becoming private. The plan
// appears twice because two different messages point to it.
test.each<[string, string, StoreAction]>([
  ['shared-note:n', 'Сама заметка останется в «Заметках».', { type: 'NOTE_DELETE', id: 'n' }],
  [
    'shared-note:n',
    'Сама заметка останется в «Заметках».',
    { type: 'NOTE_SAVE', note: { ...note, visibility: 'private' } },
  ],
  ['shared-wish:sea', 'Само желание останется в «Желаниях».', { type: 'WISH_DELETE', id: 'sea' }],
  ['mood-change:', 'Само настроение останется.', feel('partner', 'Норм')],
  [
    'date-surprise:secret',
    'Само свидание не отменится.',
    { type: 'MESSAGE_DELETE', id: 'date-surprise:secret' },
  ],
  ['plan-change:', 'Сам план не отменится.', { type: 'EVENT_DELETE', id: 'plan' }],
  ['calendar-preview:', 'Сам план не отменится.', { type: 'EVENT_DELETE', id: 'plan' }],
  ['photo', 'Фото останется в «Моментах».', { type: 'MEMORY_DELETE', id: memoryOfMessage('photo') }],
])('whoever deletes the message "%s" reads: %s', (id, stays, end) => {
  // Some ids are given only up to their colon, so the first message that starts with the key is
  // taken. The cast hides a missing message from the type check; a wrong key would fail on the
  // next line.
  const message = state.messages.find((each) => each.id.startsWith(id)) as ChatMessage;
  const deletion = { type: 'MESSAGE_DELETE', id: message.id } as const;
  // The function gets the state after the deletion, but the message from before it, since the new
  // state no longer has that message.
  expect(whatStaysOf(reduceDialogue(state, deletion), message)).toBe(stays);
  // The partner has ended or deleted the thing itself before.
  expect(whatStaysOf(reduceDialogue(by(state, 'partner', end), deletion), message)).toBeUndefined();
});

test.each<[string, StoreAction]>([
  ['scenario:smell', answer('me', 'smell', 'Хлеб')],
  ['daily-answer:', { type: 'TASK_COMPLETE', day: rubyDay(state), answer: 'Твои сырники' }],
])('of the answers of "%s" nothing is said, since no page shows them later', (key, own) => {
  // The card is taken before the answer is given, and nothing is deleted here. The answer is in
  // the state, and the result must still be undefined.
  const card = eventMessage(state, key);
  expect(whatStaysOf(by(state, 'me', own), card)).toBeUndefined();
});
