/*
 * Produces the state of a pair with 730 days behind it by sending dated actions through the
 * store's reducer, day by day. The current state sits in one variable that the inner functions
 * replace, and its `activePerson` decides who acts next. After each day the messages move from the
 * state to a separate list, and the result joins them again. The texts, questions and file names
 * come from fixed lists and counters, so only `now` changes from one run to another.
 */
import { inOneGo } from '@/domain/base/copies';
import { derivedId } from '@/domain/base/hash';
import { catalogueMaterials, materialCards } from '@/domain/catalogue/liveCatalogue';
import { moodDayStamp } from '@/domain/moods/moodRules';
import { otherPerson } from '@/domain/pair/persons';
import type { ChatMessage } from '@/domain/records/dialogue';
import type { PairState, Person } from '@/domain/records/pairState';
import type { StoreAction } from '@/store/actions';
import { quoteMessage } from '@/store/dialogue/messageQuotes';
import { reducer } from '@/store/reducer';
import { pairState } from '@/store/testing/pairState';

const DAY = 86_400_000;
const DAYS = 730;
/**
 * Reached by topping up each day, so messages that other actions put into the dialogue count
 * towards it.
 */
const MESSAGES = 20_000;
const QUESTIONS = 500;
/** As many notes as wishes. */
const NOTES = 150;

/** What people write to each other: mostly little. */
const texts = [
  'Ага',
  'Скоро буду',
  'Купи хлеб, пожалуйста',
  'Я уже дома, ты где?',
  '😂😂😂',
  'Не забудь, что в пятницу мы идём к твоим, я обещала испечь пирог',
  'Люблю тебя',
  'Посмотри, какой закат',
  'Ок',
  'Сегодня задержусь на работе часа на полтора, ужинай без меня, а я потом догоню',
  'Что хочешь на ужин?',
  'Мне тут рассказали историю про соседа с третьего этажа, вечером перескажу, ты не поверишь',
  'Уже скучаю',
  'Спокойной ночи ❤️',
  'Взял билеты!',
  'Давай сегодня никуда не пойдём',
];
/**
 * Starts again after the last text. Callers multiply the index by 3, 5 or 7, which share no factor
 * with the 16 texts, so all of them come up before one repeats.
 */
export const textOf = (index: number): string => texts[index % texts.length] ?? '';
const fileOf = (name: string) => `brenta-file:remote/0f3c9a52-6b1d-4c7e-9d8a-2f4b5c6d7e8f/${name}`;

/**
 * Materials without cards or an interaction of their own; `materialCards` supplies the cards for
 * them.
 */
const questions = catalogueMaterials.filter(({ cards, interaction }) => !cards && !interaction);
export const questionOf = (index: number) =>
  questions[index % questions.length] as (typeof questions)[number];

/** Whether the day has one of so many things that are spread over all days. */
const hasOneOf = (count: number, day: number) => (day * count) % DAYS < count;

/**
 * A couple that has used the application every day for two years. It lived through them with the store's own
 * reducer, so every record is as long as the application makes it.
 */
export function twoYearsTogether(now: number): PairState {
  let state = pairState();
  const earlier: ChatMessage[] = [];
  // Each action builds on the state that the one before it left. The time comes first in the
  // object, so an action with its own `now` would keep that.
  const act = (time: number, ...actions: object[]) => {
    for (const action of actions) state = reducer(state, { now: time, ...action } as StoreAction);
  };
  const turnTo = (person: Person) => {
    state = { ...state, activePerson: person };
  };

  const liveThrough = (day: number) => {
    // Day 0 lies 730 days before `now`, and the last day, 729, one day before it.
    const time = now - (DAYS - day) * DAY;
    // How many messages this day must end with. The target is rounded for all days together, so no
    // error adds up: day 0 gets 27, day 1 gets 55 - 27 = 28, and the last day reaches 20,000.
    const left = Math.round(((day + 1) * MESSAGES) / DAYS) - earlier.length;
    for (const person of ['me', 'partner'] as const) {
      turnTo(person);
      const mood = { mood: day % 3 ? 'Норм' : 'На подъёме', need: 'talk' };
      act(time, { type: 'RUBY_VISIT', utcOffsetMinutes: 180 });
      act(time, { type: 'MOOD_SAVE', person, day: moodDayStamp(time), ...mood });
    }
    // With 500 questions over 730 days, days 0, 2 and 3 have one and days 1 and 4 don't, since 500
    // and 2000 % 730 = 540 aren't below 500.
    if (hasOneOf(QUESTIONS, day)) ask(day, time);
    if (hasOneOf(NOTES, day)) write(day, time);
    // Comes after the question, whose messages would count here too. The loop ends only because
    // each call of `talk` makes the dialogue longer.
    while (state.messages.length < left) talk(earlier.length + state.messages.length, time);
    // Nobody has read yet what was written last.
    for (const person of day < DAYS - 1 ? (['me', 'partner'] as const) : []) {
      turnTo(person);
      act(time, { type: 'CHAT_READ', person });
    }
    // Each day begins with an empty dialogue: among twenty thousand messages the two years would take long.
    earlier.push(...state.messages);
    state = { ...state, messages: [] };
  };
  inOneGo(() => {
    for (let day = 0; day < DAYS; day += 1) liveThrough(day);
  });
  // The functions below the return are hoisted, so `liveThrough` can call them.
  return { ...state, messages: earlier, activePerson: 'me' };

  function talk(index: number, morning: number) {
    // `index` counts through all the years, so later messages have later times. Even the last one
    // is only 20,000 seconds, about five and a half hours, after its morning and stays before
    // `now`.
    const time = morning + index * 1000;
    // Taken before the new message is sent: the quote and the reaction below are meant for the
    // message before it. It is undefined at the start of an empty dialogue, and then there is no
    // quote.
    const last = state.messages.at(-1);
    // When the index divides by 3 the same person writes again, so the two don't simply alternate.
    if (index % 3) turnTo(otherPerson(state.activePerson));
    const id = derivedId(time, [index]);
    const message = { id, from: state.activePerson, text: textOf(index * 7), time: '12:00' };
    const sent: Partial<ChatMessage> =
      index % 15 === 0
        ? { text: '', imageUri: fileOf(`${id}.jpg`) }
        : index % 40 === 1
          ? { text: '', voice: { uri: fileOf(`${id}.m4a`), seconds: 7.4, mimeType: 'audio/mp4' } }
          : index % 12 === 2 && last
            ? { replyTo: quoteMessage(state, last) }
            : {};
    act(time, { type: 'MESSAGE', message: { ...message, ...sent } });
    if (index % 7 === 3) act(time, { type: 'MESSAGE_REACT', id: last?.id, emoji: '❤️' });
  }

  function ask(day: number, time: number) {
    const material = questionOf(day);
    const id = derivedId(time, ['question']);
    const cards = materialCards(material);
    const { id: gameId, title } = material;
    const session = { id, gameId, title, cards, activityKind: 'question', createdAt: time };
    act(time, { type: 'QUESTION_SEND', session });
    // The first option if the card offers any, otherwise one of the chat texts. Both people give
    // the same answer.
    const answer = cards[0]?.options?.[0] ?? textOf(day);
    for (const person of ['me', 'partner'] as const) {
      turnTo(person);
      act(time, { type: 'SCENARIO_ANSWER', id, cardId: cards[0]?.id, person, answer });
    }
  }

  function write(day: number, time: number) {
    const lines = [0, 1, 2, 3, 4].map((line) => ({
      id: `${line}`,
      text: textOf(day + line),
      done: line < 2,
    }));
    // The same five lines in the form of a document: the text moves into `runs`, while the id and
    // the tick stay. The first two lines are ticked.
    const document = lines.map(({ text, ...line }) => ({ ...line, type: 'check', runs: [{ text }] }));
    const entry = { id: derivedId(time, ['note']), title: textOf(day * 3) };
    act(time, { type: 'NOTE_SAVE', note: { ...entry, color: '#DCE5D3', document } });
    act(time, {
      type: 'WISH_ADD',
      wish: { ...entry, description: textOf(day * 5), imageUri: fileOf('a.jpg') },
    });
  }
}
