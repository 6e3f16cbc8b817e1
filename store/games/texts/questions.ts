/** What the built-in question games and "Правда или действие" ask. */

/** "Спроси меня": one a game, in turn. */
export const conversationQuestions: readonly string[] = [
  'Какая мелочь сегодня сделала бы твой вечер заметно лучше обычного?',
  'О чём ты в последнее время думаешь, когда не получается уснуть?',
];

/** "Между строк", and who wrote it. */
export const questionAuthor = 'Вера';
export const authorQuestions: readonly string[] = [
  'Чего тебе хочется от нас этой осенью, но как-то не было случая сказать?',
];

/** "Знаю тебя?" asks all four; "На одной волне" and "А если вместе?" the first three. */
export const choiceQuestions: readonly { prompt: string; options: string[] }[] = [
  {
    prompt: 'Свободная суббота без планов. С чего она начинается?',
    options: ['С завтрака до обеда', 'С вылазки за город', 'С уборки под музыку', 'С гостей'],
  },
];

/** "Можно ближе": wishes and boundaries. */
export const intimateQuestions: readonly string[] = ['Чего тебе хочется чаще, чем ты об этом просишь?'];

export const truthCards: readonly string[] = [
  'Какое сообщение от партнёра ты перечитываешь, когда никто не видит?',
];

export const dareCards: readonly string[] = [
  'Скажи партнёру на ухо три слова, от которых у вас обоих изменится выражение лица.',
];
