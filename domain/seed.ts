/*
 * Supplies sample wishes, memories and yearly dates as plain constants. The wishes are built by a
 * small helper while the module loads, and the other two lists are written out in full. Each array
 * is one instance shared by its importers, so changing it in place would show everywhere.
 */
import type { SharedEvent } from './records/calendar';
import type { Memory } from './records/moments';
import type { Wish } from './records/wishes';

/** What a pair's state shows before it has anything of its own. */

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
 * This has to remain a function declaration: `wishes` calls it further up while the module loads,
 * which works only because declarations are hoisted. A `const` with an arrow function would throw
 * there.
 */
function wish(
  number: number,
  title: string,
  subtitle: string,
  category: string,
  imageKey: string,
  done = false,
): Wish {
  return { id: `wish-${number}`, title, subtitle, category, imageKey, done };
}

/**
 * The dates are text without a year, and there is neither `isoDate` nor `createdAt`, so
 * `memoryDay` can't place these memories on a calendar day.
 */
export const memories: Memory[] = [
  { id: 'memory-1', title: 'Заблудились и не расстроились', date: '6 сентября', imageKey: 'nature' },
  { id: 'memory-2', title: 'Лазанья со второй попытки', date: '14 сентября', imageKey: 'dinner' },
  { id: 'memory-3', title: 'Ваза, которая хотела быть миской', date: '21 сентября', imageKey: 'pottery' },
  { id: 'memory-4', title: 'Последний трамвай', date: '3 октября', imageKey: 'city' },
  { id: 'memory-5', title: 'Листья выше колена', date: '12 октября', imageKey: 'nature' },
];

/** Dates that come every year. */
export type SeedEvent = Pick<SharedEvent, 'id' | 'title' | 'date'> & {
  /**
   * Month and day as "MM-DD", the same day that `date` spells out: "11-02" is "2 ноября". Change
   * both together.
   */
  monthDay: string;
  /**
   * A fixed number that isn't worked out here. The four values agree with each other as days
   * counted from 21 October: 9 to 30 October, 12 to 2 November, 28 to 18 November and 71 to 31
   * December.
   */
  days: number;
  icon: string;
};

export const events: SeedEvent[] = [
  { id: 'event-1', title: 'День, когда съехались', date: '2 ноября', monthDay: '11-02', days: 12, icon: '⌂' },
  { id: 'event-2', title: 'День рождения Миши', date: '18 ноября', monthDay: '11-18', days: 28, icon: '☆' },
  { id: 'event-3', title: 'Первое свидание', date: '30 октября', monthDay: '10-30', days: 9, icon: '♡' },
  { id: 'event-4', title: 'Новый год вдвоём', date: '31 декабря', monthDay: '12-31', days: 71, icon: '✦' },
];
