import type { StepTexts } from '@/domain/catalogue/entries';
import type { CardAnswerFormat } from '@/domain/catalogue/types';

/**
 * What the steps of every role play, story and rule say. A collection is dealt shuffled, so a step that is a card
 * of its own has to make sense without the one before it.
 */
export const stepTexts: StepTexts = {
  roleCharacter: 'Кто здесь ты? Придумай имя, манеры и одну слабость.',
  roleOpening:
    'Возьми роль, в которой тебя дома ещё не видели, и напиши первую фразу своего персонажа. Когда откроются обе, продолжайте вслух.',
  rolePlay:
    'Разойдитесь по углам, выберите себе роли и разыграйте встречу. Слово «стоп» в любую секунду возвращает вам настоящие имена.',
  storyPrepare:
    'Допустим, этой ночью вы зайдёте дальше обычного. Чего тебе хочется, а чего точно не надо? Напиши как есть.',
  storyAgreement:
    'Уговор перед смелой игрой: заранее говорим, что можно и чего нельзя, а слово «стоп» останавливает всё. По рукам?',
  storyScene: 'Остановиться можно на любом месте и без объяснений.',
  storyAfter:
    'Вспомни последнюю историю, которая случилась у вас за закрытой дверью. Что из неё хочется повторить, а что в следующий раз переписать?',
  ruleAgreement:
    'Выберите правило, которого вам не хватает, и сведите его к одной точной фразе. Под ней подпишется каждый?',
};

/** Ends the card of a date's step and says how to answer it. */
export const dateAnswerTexts: Partial<Record<CardAnswerFormat | 'text', string>> = {
  text: 'Потом оставьте здесь по одной фразе на память.',
  voice: 'Запишите, как это звучит, прямо с первого дубля.',
  photo: 'Пришлите сюда по кадру, даже если кто-то моргнул.',
};

/** The titles and explanations that all dates of `threeStepDates` share. What to do in each step is the date's own. */
export const threeSteps = [
  {
    title: 'Сборы и сговор',
    explanation: 'Поделите дела сразу: то, за что отвечают двое, обычно не делает никто.',
  },
  {
    title: 'Ради чего всё затевалось',
    explanation: 'План можно потерять по дороге. Хорошие истории так и начинаются.',
  },
  {
    title: 'Под самый занавес',
    explanation: 'Посуда, почта и новости подождут ещё десять минут.',
  },
] as const;
