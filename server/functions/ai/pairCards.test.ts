import { aiConsentPreferences, emptyAiPreferences } from '@/domain/ai/aiConsent';
import { dayStamp } from '@/domain/base/localTime';
import { recommendationTags } from '@/domain/moods/moodVocabulary';
import type { MoodRecord, MoodValue } from '@/domain/records/moods';
import type { PairState } from '@/domain/records/pairState';
import { chatMessage, pairState } from '@/store/testing/pairState';
import { orderCards } from './pairCards';
import { writeFromTemplates } from './templateWriter';

const now = Date.parse('2027-01-20T12:00Z');
const DAY = 86_400_000;
beforeAll(() => jest.useFakeTimers({ now }));
afterAll(() => jest.useRealTimers());

const both = <Value>(value: Value) => ({ me: value, partner: value });
const mood = (value: MoodValue, need?: string, at = now) => ({ value, need, at }) as MoodRecord;
const said = (text: string, daysAgo = 0) =>
  chatMessage({ id: text, text, createdAt: now - daysAgo * DAY - 60_000 });

const order = (fields: Partial<PairState>) => {
  const preferences = both(aiConsentPreferences(emptyAiPreferences(), true));
  return orderCards(pairState({ sharedEvents: [], aiPreferences: preferences, ...fields }));
};
const ordered = (fields: Partial<PairState>) => {
  const { interests, sources, adult, outings } = order(fields);
  return { allowed: interests.directionPolicy.allowed, told: sources.map(({ id }) => id), adult, outings };
};

const glad = said('Обожаю дождь');
const hard = ['support', 'warmth'];
const careful = ['warmth', 'talk', 'support'];

test.each<[string, Partial<PairState>, readonly string[], number]>([
  ['nobody knows how they are', { messages: [said('Купи молоко')] }, careful, 1],
  ['somebody is surely glad', { messages: [glad] }, recommendationTags, 1],
  ['somebody is well', { moods: { me: mood('Норм'), partner: null } }, recommendationTags, 0],
  ['a dog died yesterday', { messages: [said('собаку сбили', 1), glad] }, hard, 0],
  ['a dog is put to sleep', { messages: [said('Сегодня усыпляем Рекса'), glad] }, hard, 0],
  [
    'milk or a cat is no more',
    { messages: [said('обожаю дождь', 0.01), said('Барсика больше нет')] },
    careful,
    2,
  ],
  ['somebody laughs about bad news', { messages: [said('меня сократили 😂'), glad] }, hard, 0],
  ['they quarrelled an hour ago', { messages: [said('отстань'), glad] }, hard, 0],
  ['something is a pity since', { messages: [said('обожаю дождь', 0.01), said('бабуля ушла(')] }, careful, 2],
  ['they quarrelled yesterday', { messages: [said('отстань', 1), glad] }, recommendationTags, 1],
  [
    'one is sad, the other wants to play',
    { moods: { me: mood('Грустно'), partner: mood('Норм', 'play') } },
    hard,
    0,
  ],
  [
    'who is sad wants to play',
    { moods: { me: mood('Грустно', 'play'), partner: null } },
    ['play', 'novelty', 'talk'],
    0,
  ],
  [
    'who is sad wants to be held',
    { moods: { me: mood('Грустно', 'warmth'), partner: null } },
    ['warmth', 'talk'],
    0,
  ],
  [
    'the bad news came after the wish to play',
    {
      messages: [said('папа в реанимации')],
      moods: { me: mood('Норм', 'play', now - DAY / 12), partner: null },
    },
    hard,
    0,
  ],
])('a day on which %s', (_, fields, allowed, sources) => {
  const { allowed: found, told } = ordered(fields);
  expect([found, told.length]).toEqual([allowed, sources]);
});

test('what two write to each other every day makes no bad one', () => {
  const everyday = `
    молока больше нет, купи
    Мусор выкинула
    ты достал ёлку с балкона?
    какая температура на улице
    долгий день, еду
    телефон сдох, я с чужого
    где пульт? потеряла его
    верни ключи соседке
    заберу вещи из химчистки
    посадили на поезд
    не проснулась от будильника, ахах
    лучше бы я взяла зонт
    плачу от смеха
    умираю с голоду
    ему было бы удобно в пять
    надо поговорить про отпуск
    не звони, я на совещании
    сплела венок из одуванчиков
    смотри на радугу!
    встречу отменили, еду домой
    всё, я сдох, десять км пробежал
    чуть инфаркт не схватила, кот прыгнул
    смерть как хочу шаурму
    меня взяли на фронтенд
    встречаемся у больницы
    оплата не прошла: операция отклонена
    отстань)) я работаю
    отмучилась, сессия закрыта
    умерла с голоду, закажем пиццу?
    Телефон умирает, напишу из дома
    у мамы умер телефон, пиши мне
    стиралка сдохла
    фикус умер, я его залила
    наушники утонули в ванне
    велосипед погиб под грузовиком
    я в больницу за справкой
    надо в больницу на осмотр для бассейна
    в больницу к девяти за выпиской
    мама говорит холодильник помер
    вай фай умер, macbook тоже
  `;
  const messages = everyday
    .trim()
    .split('\n')
    .map((text) => said(text.trim(), 0.01));
  const bad = messages.filter((message) => ordered({ messages: [message] }).told.length === 0);
  expect(bad.map(({ text }) => text)).toEqual([]);
  expect(ordered({ messages: [...messages, glad] })).toMatchObject({ allowed: recommendationTags });
});

test.each([
  'У неё рак',
  'Врач сказал рак',
  'Бабушки нет больше',
  'Нашего Барсика больше нет',
  'Он не дышит',
  'Папа умирает с каждым днём',
  'Брат в ДТП',
  'Скорая помощь приехала',
  'Жить больше не хочется',
  'папы не стало в 4 утра',
  'брата на сво отправляют',
  'год как нет Лёши',
  'тест отриц',
  'он мне изменил',
  'я умер внутри',
  'дядю Сашу хороним в среду',
  'вчера хоронили деда',
  'папа в реанимации, но держится))',
  'сегодня умер мой дядя',
  'у мамы умер папа',
  'умер Коля из моего класса',
  'они погибли в машине',
  'хомяк сдох, сын плачет',
  'папу положили в больницу на Ленина',
  'бабушку забрала скорая',
  'дедушку забрали в реанимацию телефон садится',
  'еду в больницу к маме',
  'он умер у лифта',
  'черепаха сдохла',
])('«%s» weighs', (text) => {
  expect(ordered({ messages: [said(text, 1), glad] })).toMatchObject({ allowed: hard, told: [] });
});

test.each([
  'кот устроил похороны вазе))',
  'мама опять устроила похороны фикусу 😂',
  'хороните меня, я объелась',
])('«%s» leaves the next days alone', (text) => {
  expect(ordered({ messages: [said(text, 1), glad] })).toMatchObject({ allowed: recommendationTags });
});

test('a funeral weighs on its own day, and is nothing to write about', () => {
  const funeral = { id: 'f', title: 'Похороны деда', date: '', imageKey: '', updatedAt: now - 30 * DAY };
  const note = { id: 'n', title: 'Похороны', text: 'Венок', color: '' };
  const on = (daysAhead: number) =>
    ordered({
      messages: [glad],
      notes: [note],
      sharedEvents: [{ ...funeral, isoDate: dayStamp(now + daysAhead * DAY) }],
    });
  expect([on(0), on(9)]).toMatchObject([
    { allowed: hard, told: [] },
    { allowed: recommendationTags, told: ['message:Обожаю дождь'] },
  ]);
});

test('nothing is intimate or takes strength on a bad day, whatever both wished for in the morning', () => {
  const fields = { moods: both(mood('Норм', 'flirt')), profileAges: both('adult' as const) };
  expect(ordered(fields)).toMatchObject({ adult: true, outings: true });
  expect(ordered({ ...fields, messages: [said('мама в больнице', 1)] })).toMatchObject({
    adult: false,
    outings: false,
  });
});

test('nobody is asked to put the phone away while they may be waiting for a call', () => {
  const heavy = order({ messages: [said('папа в реанимации')] });
  const easy = order({ moods: { me: mood('Норм'), partner: null } });
  const [onHeavy, onEasy] = [heavy, easy].map((each) =>
    Array.from({ length: 100 }, () => writeFromTemplates(each).map(({ prompt }) => prompt)).join(),
  );
  expect(onEasy).toMatch(/(?:Отправьте|Уберите).* телефоны/);
  expect(onHeavy).not.toMatch(/телефон/i);
});
