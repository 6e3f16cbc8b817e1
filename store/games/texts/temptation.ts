/**
 * "Искушение", the first deck of wish cards, one card a line:
 *
 *     number points | question about desires | question about habits and character | task
 *
 * A card without points pays nothing for its task. Jokers have a task alone, one for a male partner ("M")
 * and one for a female partner ("F").
 */
export const temptationCards = `
01 5 | Куда меня целовать, чтобы спор закончился сам собой? | Что я делаю первым делом, когда прихожу домой? | Попроси партнёра назвать место одним словом и поцелуй там. Слово можно прошептать.
20 | Какое прикосновение действует на меня быстрее слов? | Что я ни за что не выброшу, хотя давно пора? | Одну минуту делай только то, о чём партнёр просит взглядом.
JOKER-M | Твой мужчина закрывает глаза, а ты выбираешь, чем занять ближайшие три минуты. Подсматривать он не имеет права.
JOKER-F | Твоя женщина закрывает глаза, а ты выбираешь, чем занять ближайшие три минуты. Подсматривать она не имеет права.
`;

/** A line a paragraph. Headings and subheadings are known by how they begin, so keep their beginnings. */
export const temptationRules = `
Искушение · Часть 1
ПРАВИЛА ИГРЫ
Тяните карты по очереди.
Как получить баллы:
Верный ответ приносит 4 балла.
Как использовать баллы:
Баллами можно откупиться от задания.
`;
