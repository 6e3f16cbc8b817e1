/*
 * Produces the state of a pair after any number of years by running the days through the store's
 * reducer, each with visits, moods, a daily task, questions, notes, wishes, games and chat. The
 * inner functions share one `state` variable, which each action replaces, and turn it to a person
 * before that person acts. The yearly amounts are spread over the days by index. Messages are
 * moved out of the state after each day and put back into the result.
 */
import { assignedTask, dailyTaskMaterialIds } from '@/domain/activities/dailyTasks';
import { inOneGo } from '@/domain/base/copies';
import { derivedId } from '@/domain/base/hash';
import { catalogueMaterials, materialCards } from '@/domain/catalogue/liveCatalogue';
import { moodDayStamp } from '@/domain/moods/moodRules';
import { otherPerson } from '@/domain/pair/persons';
import type { ChatMessage } from '@/domain/records/dialogue';
import type { PairState, Person } from '@/domain/records/pairState';
import { rubyDay } from '@/domain/rewards/rubies';
import type { StoreAction } from '@/store/actions';
import { quoteMessage } from '@/store/dialogue/messageQuotes';
import { seededRandom } from '@/store/games/seededRandom';
import { reducer } from '@/store/reducer';
import { pairState } from '@/store/testing/pairState';
import { playGame } from './playedGames';

const DAY = 86_400_000;
const YEAR = 365;
/** How many of each a year brings. There are as many wishes as notes. */
const MESSAGES = 11_500;
/**
 * More than one for each day of the year, so some days get two. Games and notes stay below 365 and
 * come at most once a day, which their ids rely on.
 */
const QUESTIONS = 415;
const GAMES = 125;
const NOTES = 75;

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
 * Starts again after the last text. Callers that multiply the index use 5 or 7, which share no
 * factor with the 16 texts, so they go through all of them before one repeats.
 */
export const textOf = (index: number): string => texts[index % texts.length] ?? '';

/** File names and people's answers are random: texts that repeat would be compressed better than real ones. */
function fileOf(name: string): string {
  // The name serves only as the seed and for its extension; it doesn't appear in the result.
  const random = seededRandom(name);
  const digits = (count: number) =>
    Array.from({ length: count }, () => Math.floor(random() * 16).toString(16));
  // Five groups of hexadecimal digits, in the shape of a UUID. `withOldPair` finds these names by
  // a pattern of word characters, dots and dashes, so a name with other characters would be
  // replaced only in part.
  const id = [8, 4, 4, 4, 12].map((count) => digits(count).join('')).join('-');
  return `brenta-file:remote/${id}.${name.split('.').at(-1)}`;
}

function answerOf(seed: string): string {
  const random = seededRandom(seed);
  return Array.from({ length: 8 }, () => words[Math.floor(random() * words.length)]).join(' ');
}

const questions = catalogueMaterials.filter(({ cards, interaction }) => !cards && !interaction);
/**
 * Words from the titles of the questions, from which `answerOf` draws eight. That function stands
 * above this line but is called only after the module has loaded.
 */
const words = questions.flatMap(({ title }) => title.toLowerCase().split(' '));
/**
 * Starts again at the first question when the list is used up. The cast holds as long as the
 * catalogue has at least one such question.
 */
export const questionOf = (index: number) =>
  questions[index % questions.length] as (typeof questions)[number];

/** Which questions, notes or games fall on this day, by index, when `yearly` of them are spread evenly over a year. */
function onDay(yearly: number, day: number): number[] {
  // One day's end is the next day's first, so no index is skipped or given twice. With 415 a year,
  // day 0 runs from 0 to ceil(1.14) = 2 and gets questions 0 and 1; day 1 runs from 2 to 3 and
  // gets question 2. With 75 a year, day 1 runs from 1 to 1 and gets nothing.
  const [first = 0, end = 0] = [day, day + 1].map((each) => Math.ceil((each * yearly) / YEAR));
  return Array.from({ length: end - first }, (_, step) => first + step);
}

/**
 * The state of a couple that has used the application every day for years. The store's own reducer has made it, so
 * every record is as long as in real use. The files that it names don't exist.
 */
export function yearsTogether(years: number, now: number): PairState {
  const days = Math.round(years * YEAR);
  let state: PairState = pairState();
  const earlier: ChatMessage[] = [];
  const act = (time: number, ...actions: object[]) => {
    for (const action of actions) state = reducer(state, { now: time, ...action } as StoreAction);
  };
  const turnTo = (person: Person) => {
    state = { ...state, activePerson: person };
  };

  const liveThrough = (day: number) => {
    const time = now - (days - day) * DAY;
    // How many messages this day must end with, whatever put them there. The target is rounded
    // over all days, so no error adds up: day 0 gets 32, day 1 gets 63 - 32 = 31, and two years
    // reach 23,000.
    const left = Math.round(((day + 1) * MESSAGES) / YEAR) - earlier.length;
    for (const person of ['me', 'partner'] as const) {
      turnTo(person);
      const mood = { mood: day % 3 ? 'Норм' : 'На подъёме', need: 'talk' };
      act(time, { type: 'RUBY_VISIT', utcOffsetMinutes: 180 });
      act(time, { type: 'MOOD_SAVE', person, day: moodDayStamp(time), ...mood });
    }
    doTask(time);
    // The index is added as milliseconds, because the id of a question is derived from its time:
    // two questions on one day would otherwise share an id.
    for (const index of onDay(QUESTIONS, day)) ask(index, time + index);
    for (const index of onDay(NOTES, day)) write(index, time);
    for (const index of onDay(GAMES, day)) play(index, time);
    // Runs after the task, the questions and the games, so that messages from these count too and
    // only the rest is filled with talk. Each call must make the dialogue longer, or the loop
    // would not end.
    while (state.messages.length < left) talk(earlier.length + state.messages.length, time);
    // On the last day nobody reads the dialogue, so that there is something unread.
    for (const person of day < days - 1 ? (['me', 'partner'] as const) : []) {
      turnTo(person);
      act(time, { type: 'CHAT_READ', person });
    }
    // Each day begins with an empty dialogue: with all earlier messages in it, the years would take too long.
    earlier.push(...state.messages);
    state = { ...state, messages: [] };
  };
  inOneGo(() => {
    for (let day = 0; day < days; day += 1) liveThrough(day);
  });
  // The messages of all days return to the state here, and `me` becomes the active person whoever
  // acted last.
  return {
    ...state,
    messages: earlier,
    activePerson: 'me',
  };

  function talk(index: number, morning: number) {
    const time = morning + index * 1000;
    // Taken before the new message is sent, so the quote and the reaction go to the message before
    // it. In an empty dialogue it is undefined, which rules out a quote.
    const last = state.messages.at(-1);
    if (index % 3) turnTo(otherPerson(state.activePerson));
    const id = derivedId(time, [index]);
    const message = { id, from: state.activePerson, text: textOf(index * 7), time: '12:00' };
    // The first match wins: index 561 fits both the picture and the voice rule and becomes a
    // picture, and 170 is a picture rather than a reply.
    const sent: Partial<ChatMessage> =
      index % 17 === 0
        ? { text: '', imageUri: fileOf(`${id}.jpg`) }
        : index % 40 === 1
          ? { text: '', voice: { uri: fileOf(`${id}.m4a`), seconds: 7.4, mimeType: 'audio/mp4' } }
          : index % 12 === 2 && last
            ? { replyTo: quoteMessage(state, last) }
            : {};
    act(time, { type: 'MESSAGE', message: { ...message, ...sent } });
    if (index % 7 === 3) act(time, { type: 'MESSAGE_REACT', id: last?.id, emoji: '❤️' });
  }

  function ask(index: number, time: number) {
    const material = questionOf(index);
    const id = derivedId(time, ['question']);
    const cards = materialCards(material);
    const { id: gameId, title } = material;
    const session = { id, gameId, title, cards, activityKind: 'question', createdAt: time };
    act(time, { type: 'QUESTION_SEND', session });
    for (const person of ['me', 'partner'] as const) {
      turnTo(person);
      // The person is part of the seed, so that the two write different answers when the card has
      // no options.
      const answer = cards[0]?.options?.[0] ?? answerOf(id + person);
      act(time, { type: 'SCENARIO_ANSWER', id, cardId: cards[0]?.id, person, answer });
    }
  }

  function doTask(time: number) {
    const day = rubyDay(state, time);
    act(time, { type: 'TASK_ENSURE', day });
    // Read after TASK_ENSURE, so that an entry it stores for the day is taken into account. Both
    // people then complete the first material of that task.
    const [gameId] = dailyTaskMaterialIds(assignedTask(day, state.dailyTasks[day]));
    for (const person of ['me', 'partner'] as const) {
      turnTo(person);
      act(time, { type: 'TASK_COMPLETE', day, gameId });
    }
  }

  function play(index: number, time: number) {
    const by = (person: Person, action: object) => {
      turnTo(person);
      act(time, action);
    };
    // `state` is passed as a function because each action replaces the variable: a plain value
    // would show the game as it was before its first move.
    playGame({ state: () => state, act: by }, derivedId(time, ['game']), index);
  }

  function write(index: number, time: number) {
    const lines = [0, 1, 2, 3, 4].map((line) => ({
      id: `${line}`,
      text: textOf(index + line),
      done: line < 2,
    }));
    const document = lines.map(({ text, ...line }) => ({ ...line, type: 'check', runs: [{ text }] }));
    // The note and the wish share this id. It depends on the time alone, so a second note on the
    // same day would get the same one.
    const id = derivedId(time, ['note']);
    act(time, { type: 'NOTE_SAVE', note: { id, title: `Заметка № ${index}`, color: '#DCE5D3', document } });
    act(time, {
      type: 'WISH_ADD',
      wish: {
        id,
        title: `Желание № ${index}`,
        description: textOf(index * 5),
        imageUri: fileOf(`${id}.jpg`),
      },
    });
  }
}
