import type { StepTexts } from '../entries';
import type { CardAnswerFormat } from '../types';

/** What the steps of every role play, story and rule say. */
export const stepTexts: StepTexts = {
  roleCharacter: 'Кто здесь ты? Придумай имя, манеры и одну слабость.',
  roleOpening: 'Напиши первую фразу своего персонажа. Когда откроются обе, продолжайте вслух.',
  rolePlay: 'Теперь разыграйте встречу. Слово «стоп» в любую секунду возвращает вам настоящие имена.',
  storyPrepare: 'Перед началом: чего тебе сегодня хочется, а чего точно не надо? Напиши как есть.',
  storyAgreement: 'Пожелания прочитаны. Понятно, что можно, чего нельзя и каким словом всё останавливается?',
  storyScene: 'Остановиться можно на любом месте и без объяснений.',
  storyAfter: 'История закончилась. Что из неё хочется повторить, а что в следующий раз переписать?',
  ruleAgreement: 'Сведите оба варианта к одной точной фразе. Под ней подпишется каждый?',
};

/** Ends the card of a date's step and says how to answer it. */
export const dateAnswerTexts: Partial<Record<CardAnswerFormat | 'text', string>> = {
  text: 'Потом запиши одной фразой, что запомнилось.',
  voice: 'Потом запиши голосом то, что хочется сохранить.',
  photo: 'Потом сделай один кадр на память.',
};

/** The frame of every date in three steps. */
export const threeSteps = [
  {
    title: 'Сначала договоритесь',
    explanation: 'Пять минут сборов сейчас спасут от «а ты взял воду?» на полпути.',
  },
  {
    title: 'Время только для вас',
    explanation: 'Телефоны пусть отдохнут. Если что-то идёт не по плану, это тоже часть свидания.',
  },
  {
    title: 'Красивая точка',
    explanation: 'Не расходитесь по делам сразу: у хорошего вечера должен быть финал.',
  },
] as const;
