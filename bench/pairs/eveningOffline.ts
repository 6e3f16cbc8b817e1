/*
 * Builds a queue of 100 store actions for one person, with many ids taken from records that the
 * pair's state already holds. Reactions, the pin, note checks and toggles need such records, so
 * the state must come with a history. The actions that aren't plain messages wait in a list of
 * their own and are woven between the messages one at a time. At the end each action gets a time
 * of its own.
 */
import { derivedId } from '@/domain/base/hash';
import { addDays, dayStamp } from '@/domain/base/localTime';
import { materialCards } from '@/domain/catalogue/liveCatalogue';
import { moodDayStamp } from '@/domain/moods/moodRules';
import type { PairState } from '@/domain/records/pairState';
import type { StoreAction } from '@/store/actions';
import { chatReadVersions } from '@/store/dialogue/readMarks';
import { questionOf, textOf } from './yearsTogether';

/**
 * What a phone has in its queue after an evening without a connection: a hundred actions, mostly messages, with all
 * kinds of others between them.
 */
export function eveningOffline(state: PairState, now: number): StoreAction[] {
  const { activePerson: person, messages, notes, wishes, memories } = state;
  // The last 40 messages of the other person, without those of the system. The first eight get a
  // reaction and the tenth is pinned.
  const theirs = messages.filter(({ from }) => from !== person && from !== 'system').slice(-40);
  const question = questionOf(0);
  const cards = materialCards(question);
  const session = { id: 'evening', gameId: question.id, title: question.title, cards, createdAt: now };
  const message = (index: number, fields: object) => ({
    id: derivedId(now, ['evening', index]),
    from: person,
    time: '21:00',
    ...fields,
  });
  const voice = { uri: 'file:///a.m4a', seconds: 5, mimeType: 'audio/mp4' };

  // The loop takes these from the front, so SCENARIO_START must stay ahead of the SCENARIO_ANSWER
  // that names its session. Voice messages count from 200, which keeps the input of their ids
  // apart from that of the messages in the loop, whose indexes stay below 100.
  const others: object[] = [
    { type: 'RUBY_VISIT', utcOffsetMinutes: 180 },
    { type: 'CHAT_READ', person, versions: chatReadVersions(state) },
    { type: 'MOOD_SAVE', person, day: moodDayStamp(now), mood: 'Грустно', need: 'talk' },
    ...theirs.slice(0, 8).map(({ id }) => ({ type: 'MESSAGE_REACT', id, emoji: '❤️' })),
    { type: 'MESSAGE_PIN', id: theirs[9]?.id },
    { type: 'MESSAGE_DELETE', id: messages.at(-3)?.id },
    ...[0, 1, 2].map((index) => ({
      type: 'VOICE_SEND',
      person,
      message: message(200 + index, { text: '', voice }),
    })),
    ...[0, 1, 2, 3].map((index) => ({ type: 'NOTE_CHECK', id: notes[3]?.id, index })),
    { type: 'NOTE_SAVE', note: { ...notes[5], title: 'В отпуск' } },
    { type: 'NOTE_SAVE', note: { id: 'packing', title: 'Собрать', color: '#DCE5D3', text: 'Палатку' } },
    { type: 'WISH_ADD', wish: { id: 'tent', title: 'Палатка', category: 'Дом' } },
    { type: 'WISH_TOGGLE', id: wishes[4]?.id },
    { type: 'WISH_BOARD_PLACE', wishId: wishes[7]?.id, x: 0.4, y: 0.6 },
    { type: 'SCENARIO_START', session },
    { type: 'SCENARIO_ANSWER', id: session.id, cardId: cards[0]?.id, person, answer: 'Чай' },
    {
      type: 'EVENT_SAVE',
      event: { id: 'trip', title: 'Поход', date: '', isoDate: addDays(dayStamp(now), 9) },
    },
    { type: 'CALENDAR_TICK' },
    { type: 'MEMORY_CAPTION', id: memories[2]?.id, title: 'Закат' },
    { type: 'MOMENT_SAVE', source: { kind: 'own', id: 'evening' }, answer: 'Гроза', photos: [] },
    { type: 'ACTIVITY_FAVORITE_TOGGLE', item: { kind: 'game', id: 'draw' } },
    { type: 'TABLE_GAME_START', id: 'game', gameId: 'tic-tac-toe', mode: 'two-devices' },
    { type: 'PRACTICE_COMPLETE', id: 'calm-after-conflict' },
  ];
  const queue: object[] = [];
  for (let index = 0; queue.length < 100; index += 1) {
    // Indexes 5, 17, 29 and so on send a picture with an empty text. Elsewhere this is false, and
    // spreading false adds nothing.
    const photo = index % 12 === 5 && { text: '', imageUri: `file:///${index}.jpg` };
    queue.push({ type: 'MESSAGE', message: message(index, { text: textOf(index), ...photo }) });
    // An even index gives 0 and an emptied list gives undefined; both are skipped below. While the
    // list lasts, two rounds add three actions.
    const other = index % 2 && others.shift();
    if (other) queue.push(other);
  }
  // A round can add two actions and so pass 100; the surplus is cut off. The actions are a second
  // apart, the last one 99 seconds after `now`.
  return queue.slice(0, 100).map((action, index) => ({ ...action, now: now + index * 1000 }) as StoreAction);
}
