import type { Person } from '@/domain/base/common';
import { sameContent } from '@/domain/base/sameContent';
import { fieldsOf, isRecord } from '@/domain/base/shapes';
import { HIDDEN_SUBJECT } from '@/domain/pair/adultContent';
import { persons } from '@/domain/pair/persons';
import type { MyNuances, MyNuancesAnswer } from '@/domain/records/preferences';

/**
 * "Мои тонкости": three questions that each partner answers about themselves. The answers are shown to both,
 * and the choice of activities goes by them.
 */

export type MyNuancesOption = {
  id: string;
  /** The same for men and women. The dialogue, which both partners read, shows only this one. */
  label: string;
  maleLabel?: string;
  femaleLabel?: string;
  /** Offered only where neither of the two is known to be a minor. */
  adult?: boolean;
};

export type MyNuancesQuestion = { id: string; prompt: string; options: readonly MyNuancesOption[] };

/** Option ids are unique within their question only. */
export const myNuancesQuestions: readonly MyNuancesQuestion[] = [
  {
    id: 'support',
    prompt: 'Когда мне непросто, то обычно мне помогает, когда ты…',
    options: [
      { id: 'listening', label: 'Выслушаешь' },
      { id: 'words', label: 'Скажешь тёплые слова' },
      { id: 'help', label: 'Поможешь делом' },
      { id: 'presence', label: 'Будешь молча рядом' },
      { id: 'hugs', label: 'Обнимешь' },
      { id: 'humor', label: 'Рассмешишь' },
      {
        id: 'space',
        label: 'Дашь побыть в одиночестве',
        maleLabel: 'Дашь побыть одному',
        femaleLabel: 'Дашь побыть одной',
      },
    ],
  },
  {
    id: 'avoid',
    prompt: 'А что обычно только мешает в непростые моменты?',
    options: [
      { id: 'advice', label: 'Непрошеные советы' },
      { id: 'questions', label: 'Много вопросов' },
      { id: 'humor', label: 'Попытки развеселить' },
      { id: 'touch', label: 'Телесные прикосновения' },
      { id: 'outing-pressure', label: 'Уговоры куда-то пойти' },
      { id: 'insistence', label: 'Настаивать что-то сделать' },
    ],
  },
  {
    id: 'together',
    prompt: 'Что я обожаю делать вместе?',
    options: [
      { id: 'rest', label: 'Спокойно отдыхать' },
      { id: 'talk', label: 'Глубже узнавать друг друга' },
      { id: 'play', label: 'Играть и веселиться' },
      { id: 'outdoors', label: 'Выбираться из дома' },
      { id: 'novelty', label: 'Пробовать новое' },
      { id: 'flirt', label: 'Флиртовать' },
      { id: 'sex', label: 'Заниматься любовью', adult: true },
    ],
  },
];

/** By question: options that are no longer offered. Answers that have chosen them keep them. */
export const myNuancesLegacyOptions: readonly (readonly MyNuancesOption[])[] = [
  [],
  [{ id: 'pressure', label: 'Уговоры куда-то выбраться или что-то сделать' }],
  [],
];

export const myNuancesGameId = 'my-nuances';
export const myNuancesTitle = 'Мои тонкости';
export const myNuancesDescription =
  'Небольшая инструкция к тебе из трёх вопросов. Выбирай готовые варианты или добавляй свои. Ответы увидит партнёр, а Kerno учтёт их в подборках.';
export const myNuancesIntro =
  'В каждом вопросе можно выбрать несколько вариантов или добавить свои.\n\nОтветы увидит партнёр, а Kerno учтёт их в подборках.';

export function myNuancesSubtitle(gender?: string | null): string {
  if (gender === 'female') return '3 вопроса, которые покажут меня истинной';
  if (gender === 'male') return '3 вопроса, которые покажут меня истинным';
  return '3 вопроса о том, что важно знать обо мне';
}

/** Each question is a session of its own in the dialogue. */
export const myNuancesSessionId = (questionId: string) => `${myNuancesGameId}:${questionId}`;

const sessionIds = new Set<unknown>(myNuancesQuestions.map(({ id }) => myNuancesSessionId(id)));

export const isMyNuancesSession = (id: unknown): id is string => sessionIds.has(id);

// The options of a question

/** What a question offers, and the retired options among the choices already made. */
export function myNuancesOptions(index: number, choices: readonly string[] = []): MyNuancesOption[] {
  const legacy = myNuancesLegacyOptions[index]?.filter(({ id }) => choices.includes(id));
  return [...(myNuancesQuestions[index]?.options ?? []), ...(legacy ?? [])];
}

export function myNuancesOptionLabel(option: MyNuancesOption, gender?: string | null): string {
  const own = gender === 'female' ? option.femaleLabel : gender === 'male' ? option.maleLabel : undefined;
  return own ?? option.label;
}

const chosenOptions = ({ choices }: MyNuancesAnswer, index: number) =>
  myNuancesOptions(index, choices).filter(({ id }) => choices.includes(id));

// Checking answers, and writing them out as text

const LONGEST_TEXT = 3000;
const LONGEST_REVISION = 120;

/** The answers that a person has typed instead of choosing an option. All of them stand in one text. */
function ownAnswers(text: string): string[] {
  return text
    .split(/[,\n]+/)
    .map((part) => part.trim())
    .filter(Boolean);
}

export function validMyNuancesAnswer(answer: unknown, index: number): answer is MyNuancesAnswer {
  if (!isRecord(answer) || !myNuancesQuestions[index]) return false;
  const { choices, text } = answer;
  if (!Array.isArray(choices) || typeof text !== 'string' || text.length > LONGEST_TEXT) return false;
  const known = new Set<unknown>(myNuancesOptions(index, choices).map(({ id }) => id));
  return new Set(choices).size === choices.length && choices.every((choice) => known.has(choice));
}

export const myNuancesAnswered = ({ choices, text }: MyNuancesAnswer): boolean =>
  choices.length > 0 || ownAnswers(text).length > 0;

const validAnswers = (answers: unknown): answers is MyNuancesAnswer[] =>
  Array.isArray(answers) &&
  answers.length === myNuancesQuestions.length &&
  answers.every(validMyNuancesAnswer);

/** Answers in the form in which they are stored, or null when one of them is wrong. */
function storedAnswers(answers: unknown): MyNuancesAnswer[] | null {
  if (!validAnswers(answers)) return null;
  return answers.map((answer, index) => ({
    choices: chosenOptions(answer, index).map(({ id }) => id),
    text: answer.text.trim(),
  }));
}

/** Like `storedAnswers`, but also null when a question has no answer yet: the person has to answer all three. */
export function cleanMyNuancesAnswers(answers: unknown): MyNuancesAnswer[] | null {
  const clean = storedAnswers(answers);
  return clean?.every(myNuancesAnswered) ? clean : null;
}

export const emptyMyNuancesAnswers = (): MyNuancesAnswer[] =>
  myNuancesQuestions.map(() => ({ choices: [], text: '' }));

/** What a person has answered, item by item. An own answer that repeats an option is left out. */
export function myNuancesAnswerParts(
  answer: MyNuancesAnswer,
  index: number,
  gender?: string | null,
): string[] {
  const parts = new Map<string, string>();
  const labels = chosenOptions(answer, index).map((option) => myNuancesOptionLabel(option, gender));
  for (const part of [...labels, ...ownAnswers(answer.text)]) {
    const key = part.toLowerCase();
    if (!parts.has(key)) parts.set(key, part);
  }
  return [...parts.values()];
}

const BETWEEN = ' · ';

export const myNuancesAnswerText = (answer: MyNuancesAnswer, index: number, gender?: string | null): string =>
  myNuancesAnswerParts(answer, index, gender).join(BETWEEN);

const adultLabels = new Set(
  myNuancesQuestions.flatMap(({ options }) => options.flatMap(({ adult, label }) => (adult ? label : []))),
);

/**
 * The text of `myNuancesAnswerText` without the options for adults, for a pair in which one is a minor. Such an option
 * may have been chosen before the two were a pair, or before the age was known.
 */
export const withoutAdultOptions = (text: string): string =>
  text
    .split(BETWEEN)
    .filter((part) => !adultLabels.has(part))
    .join(BETWEEN) || HIDDEN_SUBJECT;

// Stored questionnaires, and unfinished ones on the device

/** A questionnaire to be stored, or null when a part of it is wrong. An answer that was taken back is empty in it. */
export function myNuancesFrom(given: Record<string, unknown>): MyNuances | null {
  const { revision, answers, updatedAt, toPartner } = given;
  const clean = storedAnswers(answers);
  if (!clean || typeof revision !== 'string' || !revision || revision.length > LONGEST_REVISION) return null;
  if (typeof updatedAt !== 'number' || !Number.isFinite(updatedAt)) return null;
  return { version: 1, revision, answers: clean, updatedAt, ...(toPartner === true && { toPartner }) };
}

/** The questionnaires of a stored pair, without those that can't be read. */
export function restoreMyNuances(stored: unknown): Partial<Record<Person, MyNuances>> {
  const restored: Partial<Record<Person, MyNuances>> = {};
  if (!isRecord(stored)) return restored;
  for (const person of persons) {
    const entry = stored[person];
    if (!isRecord(entry) || entry.version !== 1) continue;
    const questionnaire = myNuancesFrom(entry);
    if (questionnaire) restored[person] = questionnaire;
  }
  return restored;
}

export const myNuancesDraftKey = 'draft:my-nuances:v1';

export type MyNuancesDraft = {
  /** The question shown. */
  index: number;
  answers: MyNuancesAnswer[];
  /** The saved answers with which the draft began. */
  before?: MyNuancesAnswer[];
};

/**
 * Goes on where the draft was left, but never past a question without an answer. An answer that was saved anew or taken
 * back since the draft began replaces the one in the draft.
 */
export function readMyNuancesDraft(
  text: string | null | undefined,
  saved?: Pick<MyNuances, 'answers'> | null,
): MyNuancesDraft {
  const draft = parseRecord(text);
  const known = saved?.answers ?? emptyMyNuancesAnswers();
  if (!validAnswers(draft.answers)) return { index: 0, answers: known };
  // Earlier versions didn't note what was saved before.
  const before = validAnswers(draft.before) ? draft.before : known;
  const answers = draft.answers.map((answer, place) =>
    sameContent(before[place], known[place]) ? answer : (known[place] as MyNuancesAnswer),
  );
  const open = answers.findIndex((answer) => !myNuancesAnswered(answer));
  const last = open < 0 ? answers.length - 1 : open;
  const { index } = draft;
  return { index: Number.isInteger(index) ? Math.max(0, Math.min(index as number, last)) : 0, answers };
}

function parseRecord(text: string | null | undefined): Record<string, unknown> {
  try {
    const value: unknown = JSON.parse(text ?? '');
    return fieldsOf(value);
  } catch {
    return {};
  }
}
