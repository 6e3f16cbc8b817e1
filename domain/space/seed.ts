/*
 * Holds fixed Russian sample data for a pair's space: wishes, memories, events, questions, quiz
 * rounds and dilemmas. It is all built once, when the module loads, so every importer gets the
 * same arrays and objects, and changing one in place changes it for the others too. Wish ids come
 * from a number passed in and question ids from the position in the list, while memories and
 * events have theirs written out. Nothing here reads the clock: dates and day counts are plain
 * values that stay as written.
 */
import type { SharedEvent } from '@/domain/records/calendar';
import type { Memory } from '@/domain/records/moments';
import type { Wish } from '@/domain/records/wishes';

/** Examples for the made-up state in `store/initialState.ts`. Real pairs start without them. */

export const wishes: Wish[] = [
  wish(1, 'Домик в лесу на выходные', 'Чтобы телефон ловил только у окна', 'Места', 'cabin'),
  wish(2, 'Плёночный фотоаппарат', 'Тридцать шесть кадров и ни одного дубля', 'Вещи', 'camera'),
  wish(3, 'Поезд до Выборга', 'Выехать первым, вернуться последним', 'Места', 'city'),
  wish(4, 'Роман, который читаем вслух', 'По главе за вечер, злодеев озвучиваешь ты', 'Книги', 'book'),
  wish(5, 'Рамен там, где вечно очередь', 'Готовы стоять даже в дождь', 'Места', 'dinner'),
  wish(6, 'Две кружки своими руками', 'Кривые, зато ни у кого таких нет', 'Вещи', 'pottery'),
  wish(7, 'Кино под открытым небом', 'Нужны плед и фильм, который оба видели', 'Кино', 'nature'),
  wish(8, 'Рассвет на озере', 'Кто проспит, тот несёт термос', 'Места', 'nature'),
  wish(9, 'Все части одного детектива', 'Убийцу угадали один раз из шести', 'Кино', 'city', true),
  wish(10, 'Книга рецептов с пятнами', 'Половину уже приготовили', 'Книги', 'book', true),
];

/**
 * Has to stay a function declaration, because those are hoisted: the `wishes` list above already
 * calls it while the module loads. A `const` arrow function in this place would throw there.
 */
function wish(
  number: number,
  title: string,
  subtitle: string,
  category: string,
  imageKey: string,
  done = false,
): Wish {
  // The number must be unique, as it is all that tells the ids apart. No author or owner is set,
  // so `normalizeSharedWish` would draw one from the id: `wish-1` gives "me" and `wish-2` gives
  // "partner". Renumbering a wish can therefore change whose it is.
  return { id: `wish-${number}`, title, subtitle, category, imageKey, done };
}

/**
 * The dates are display text without a year, and there is no `createdAt`. `collectEntries` thus
 * counts each of these as time 0 and keeps them in the order of this list, behind entries that
 * have a later time.
 */
export const memories: Memory[] = [
  { id: 'memory-1', title: 'Заблудились и не расстроились', date: '6 сентября', imageKey: 'nature' },
  { id: 'memory-2', title: 'Лазанья со второй попытки', date: '14 сентября', imageKey: 'dinner' },
  { id: 'memory-3', title: 'Ваза, которая хотела быть миской', date: '21 сентября', imageKey: 'pottery' },
  { id: 'memory-4', title: 'Последний трамвай', date: '3 октября', imageKey: 'city' },
  { id: 'memory-5', title: 'Листья выше колена', date: '12 октября', imageKey: 'nature' },
];

export type SeedEvent = Pick<SharedEvent, 'id' | 'title' | 'date'> & {
  /**
   * Month and day as MM-DD without a year, for the same day that `date` spells out in words.
   */
  monthDay: string;
  /**
   * Days left until the event, counted from a fixed day and not from today.
   */
  days: number;
  icon: string;
};

/**
 * All four counts start from 21 October: 9 days lead to 30 October, 12 to 2 November, 28 to 18
 * November and 71 to 31 December. Whoever changes a date must change `date`, `monthDay` and `days`
 * together. The list is not sorted by date.
 */
export const events: SeedEvent[] = [
  { id: 'event-1', title: 'День, когда съехались', date: '2 ноября', monthDay: '11-02', days: 12, icon: '⌂' },
  { id: 'event-2', title: 'День рождения Миши', date: '18 ноября', monthDay: '11-18', days: 28, icon: '☆' },
  { id: 'event-3', title: 'Первое свидание', date: '30 октября', monthDay: '10-30', days: 9, icon: '♡' },
  { id: 'event-4', title: 'Новый год вдвоём', date: '31 декабря', monthDay: '12-31', days: 71, icon: '✦' },
];

// --- Examples that no screen shows yet

export const questions: { id: string; text: string; category: string; partnerAnswer: string }[] = (
  [
    ['Что ты слышишь первым, когда просыпаешься?', 'Быт', 'Как ты ищешь носки'],
    ['Какой запах возвращает тебя в детство?', 'Память', 'Мокрый асфальт и сирень'],
    ['Чему тебя научил самый скучный урок?', 'Память', 'Спать с открытыми глазами'],
    ['Что ты покупаешь, когда день не удался?', 'Быт', 'Глазированный сырок'],
    ['В каком городе ты не хочешь оказаться снова?', 'Дорога', 'Там, где мы забыли чемодан'],
    ['Какую песню ты знаешь до последнего слова?', 'Вкус', 'Ту, за которую стыдно'],
    ['Что лежит у тебя в сумке уже год?', 'Быт', 'Каштан'],
    ['За какой комплимент ты простишь опоздание?', 'Мы', 'За любой про мои шутки'],
    ['Какое блюдо ты готовишь лучше всех?', 'Вкус', 'Бутерброд в два часа ночи'],
    ['О чём ты споришь просто ради удовольствия?', 'Мы', 'Куда повесить полку'],
    ['Где ты прячешься, когда приходят гости?', 'Быт', 'На балконе, с тарелкой'],
    ['Какой мой жест ты узнаешь со спины?', 'Мы', 'Как ты поправляешь рукав'],
    ['Что ты возьмёшь в поезд на трое суток?', 'Дорога', 'Тебя и кроссворды'],
    ['Какой подарок тебе до сих пор служит?', 'Память', 'Фонарик от дедушки'],
    ['Во сколько для тебя начинается утро?', 'Быт', 'После второго будильника'],
  ] as const
).map(([text, category, partnerAnswer], index) => ({
  id: `question-${index + 1}`,
  text,
  category,
  partnerAnswer,
}));

export const quizQuestions: {
  question: string;
  options: string[];
  /**
   * A position in `options`, counted from 0. Reordering the options means adapting this and
   * `partnerChoice`, since the type accepts any number.
   */
  correct: number;
  /**
   * Also a position in `options`. It equals `correct` in the second and fifth rounds only; in the
   * first, 0 is "Кофе" while 3, "Твой кофе", is correct.
   */
  partnerChoice: number;
}[] = [
  {
    question: 'Мой первый глоток утром',
    options: ['Кофе', 'Чай', 'Вода', 'Твой кофе'],
    correct: 3,
    partnerChoice: 0,
  },
  {
    question: 'Моё место в кино',
    options: ['У прохода', 'В центре', 'Сзади', 'Где ты'],
    correct: 1,
    partnerChoice: 1,
  },
  {
    question: 'Чего я боюсь',
    options: ['Пауков', 'Звонков', 'Высоты', 'Понедельников'],
    correct: 1,
    partnerChoice: 2,
  },
  {
    question: 'Что я спасу из огня',
    options: ['Кота', 'Ноутбук', 'Альбом', 'Пельмени'],
    correct: 2,
    partnerChoice: 3,
  },
  {
    question: 'Моя суперсила',
    options: ['Сон', 'Память', 'Терпение', 'Аппетит'],
    correct: 0,
    partnerChoice: 0,
  },
  {
    question: 'Мой идеальный дождь',
    options: ['За окном', 'Летний', 'Вчерашний', 'Никакой'],
    correct: 0,
    partnerChoice: 1,
  },
];

/**
 * There is no right answer here, just the partner's pick. The tuple type demands exactly two
 * options, but `partnerChoice` is a plain number, so the compiler won't stop a value other than 0
 * or 1.
 */
export const dilemmas: { question: string; options: [string, string]; partnerChoice: number }[] = [
  { question: 'Отпуск мечты', options: ['Домик без связи', 'Город без сна'], partnerChoice: 0 },
  { question: 'Лишний час в сутках', options: ['Утром', 'Ночью'], partnerChoice: 1 },
  { question: 'Забыть навсегда', options: ['Пароли', 'Дни рождения'], partnerChoice: 0 },
  { question: 'На ужин', options: ['Новое место', 'То самое место'], partnerChoice: 1 },
  { question: 'Письмо из будущего', options: ['Прочитать', 'Спрятать'], partnerChoice: 1 },
  { question: 'Питомец', options: ['Говорящий кот', 'Молчаливый попугай'], partnerChoice: 0 },
];
