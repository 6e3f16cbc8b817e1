import type { Person } from '@/domain/base/common';
import { sameContent } from '@/domain/base/sameContent';
import { upsertDialogueEvent } from '@/domain/dialogue/dialogueEvents';
import { placeOfEvent, withoutMessageAt } from '@/domain/dialogue/messages';
import { memberName, otherPerson, persons } from '@/domain/pair/persons';
import type { PairState } from '@/domain/records/pairState';
import type { MyNuances, MyNuancesAnswer } from '@/domain/records/preferences';
import type { ScenarioSession } from '@/domain/records/sessions';
import {
  isMyNuancesSession,
  type MyNuancesQuestion,
  myNuancesAnswered,
  myNuancesAnswerText,
  myNuancesFrom,
  myNuancesGameId,
  myNuancesQuestions,
  myNuancesSessionId,
  myNuancesTitle,
} from './questionnaire';

const invitation = 'Ответь на три вопроса «Мои тонкости», чтобы увидеть ответы партнёра.';
const result = 'Ответы доступны в диалоге.';

/** What both have answered to one question; nothing for a person who hasn't filled in the questionnaire. */
type Answers = Partial<Record<Person, string>>;

/**
 * Saves a person's questionnaire and tells the partner through the dialogue. A device saves only what its
 * own user answered, and each revision once.
 *
 * @param before the answers as the person has found them, before changing some
 * @param toPartner whether they were told to a partner, and not to whoever comes
 */
export function saveMyNuances(
  state: PairState,
  person: Person,
  revision: string,
  answers: readonly MyNuancesAnswer[],
  updatedAt: number,
  { before, toPartner }: { before?: readonly MyNuancesAnswer[]; toPartner?: boolean } = {},
): PairState {
  const saved = state.personalNuances[person];
  const given = myNuancesFrom({ revision, answers, updatedAt });
  if (!given || person !== state.activePerson || revision === saved?.revision) return state;
  const all = withLater(given.answers, before, saved?.answers);
  // Some of these answers may have been told to a partner, from another phone.
  const isToPartner = toPartner || (saved?.toPartner && !sameContent(all, given.answers));
  const next: MyNuances = { ...given, answers: all, ...(isToPartner && { toPartner: true }) };
  const personalNuances = { ...state.personalNuances, [person]: next };
  return publishMyNuances({ ...state, personalNuances }, person, updatedAt, !saved);
}

/**
 * The answers to save. Where the person hasn't changed an answer since `before`, the one in `saved` stays: they may
 * have changed it on another phone, or taken it back. An empty answer doesn't replace the one in `saved` either.
 */
function withLater(
  answers: readonly MyNuancesAnswer[],
  before: readonly MyNuancesAnswer[] | undefined,
  saved: readonly MyNuancesAnswer[] | undefined,
): MyNuancesAnswer[] {
  return answers.map((answer, index) => {
    const isNew = myNuancesAnswered(answer) && !(before && sameContent(answer, before[index]));
    return isNew ? answer : (saved?.[index] ?? answer);
  });
}

/**
 * Empties an answer in the questionnaire when the person has taken it back in the dialogue. Otherwise the next save of
 * the questionnaire would bring it back into the dialogue.
 */
export function takeBackMyNuances(state: PairState, sessionId: string, person: Person): PairState {
  const saved = state.personalNuances[person];
  if (!saved || !isMyNuancesSession(sessionId)) return state;
  const answers = withoutMyNuances(saved.answers, [sessionId]);
  return { ...state, personalNuances: { ...state.personalNuances, [person]: { ...saved, answers } } };
}

/** A copy of the answers in which those to the questions of these sessions are empty. */
export const withoutMyNuances = (answers: readonly MyNuancesAnswer[], sessionIds: readonly string[]) =>
  myNuancesQuestions.map(({ id }, index) => {
    const answer = sessionIds.includes(myNuancesSessionId(id)) ? undefined : answers[index];
    return answer ?? { choices: [], text: '' };
  });

/**
 * Brings the cards in the dialogue up to date for somebody who has come to a pair or was left there: answers may have
 * come or gone along.
 */
export const retellMyNuances = (state: PairState, time: number): PairState =>
  publishMyNuances(state, state.activePerson, time, false);

/**
 * Writes the answers of both to the three questions into the dialogue. What somebody has written under a card itself
 * stays until their questionnaire has an answer, or they take it back.
 *
 * Only the last question notifies the partner, and only when a person answers for the first time.
 *
 * A card is news for the partner of the one in whose name it is written. That is whoever has another answer than the
 * card had, and `latest` if both have.
 */
function publishMyNuances(state: PairState, latest: Person, time: number, notify: boolean): PairState {
  const changed = myNuancesQuestions.flatMap((question, index) => {
    const session = sessionOf(state, question);
    const published = session?.answers[question.id];
    const answers: Answers = {};
    for (const person of persons) {
      const answer = state.personalNuances[person]?.answers[index];
      if (answer && myNuancesAnswered(answer)) answers[person] = myNuancesAnswerText(answer, index);
      else if (session?.answeredAt?.[question.id]?.[person]) answers[person] = published?.[person];
    }
    const isNew = (person: Person) => published?.[person] !== answers[person];
    if (!persons.some(isNew)) return [];
    const tellers = [latest, otherPerson(latest)].filter((person) => answers[person] !== undefined);
    return { question, answers, actor: tellers.find(isNew) ?? tellers[0] };
  });
  return changed.reduce((current, { question, answers, actor }, position) => {
    if (!actor) return withoutQuestion(current, question);
    const notified = notify && position === changed.length - 1;
    return publishQuestion(current, question, answers, actor, time, notified);
  }, state);
}

const sessionOf = (state: PairState, question: MyNuancesQuestion) =>
  state.scenarioSessions.find(({ id }) => id === myNuancesSessionId(question.id));

const eventKey = (sessionId: string, cardId: string) => `scenario:${sessionId}:${cardId}`;

/** Removes a question that nobody there has answered any more. */
function withoutQuestion(state: PairState, question: MyNuancesQuestion): PairState {
  const old = sessionOf(state, question);
  const scenarioSessions = state.scenarioSessions.filter((each) => each !== old);
  const place = placeOfEvent(state, eventKey(myNuancesSessionId(question.id), question.id));
  return { ...(place < 0 ? state : withoutMessageAt(state, place)), scenarioSessions };
}

function publishQuestion(
  state: PairState,
  question: MyNuancesQuestion,
  answers: Answers,
  actor: Person,
  time: number,
  notify: boolean,
): PairState {
  const old = sessionOf(state, question);
  const id = myNuancesSessionId(question.id);
  const card = old?.cards[0] ?? { id: question.id, prompt: question.prompt };
  const revealed = persons.every((person) => answers[person] !== undefined);
  // An answer that is new here comes from a questionnaire, and goes with it.
  const writtenAt = (person: Person) =>
    answers[person] === old?.answers[card.id]?.[person] ? old?.answeredAt?.[card.id]?.[person] : undefined;

  const session: ScenarioSession = {
    ...old,
    id,
    gameId: myNuancesGameId,
    title: myNuancesTitle,
    activityKind: 'question',
    questionCategory: 'care',
    sourceQuestionId: id,
    cards: [card],
    index: 0,
    createdAt: old?.createdAt ?? time,
    answers: { [card.id]: answers },
    answeredAt: { [card.id]: { me: writtenAt('me'), partner: writtenAt('partner') } },
    invitedBy: old?.invitedBy ?? actor,
    awardedPoints: { me: 0, partner: 0 },
    endedAt: revealed ? (old?.endedAt ?? time) : undefined,
  };
  const scenarioSessions = old
    ? state.scenarioSessions.map((each) => (each === old ? session : each))
    : [...state.scenarioSessions, session];

  const named = persons.map((person) => ({ name: memberName(state, person), text: answers[person] ?? '' }));
  return upsertDialogueEvent(
    { ...state, scenarioSessions },
    {
      key: eventKey(id, card.id),
      ...(revealed ? { kind: 'result', status: 'completed' } : { kind: 'invitation', status: 'pending' }),
    },
    {
      gameId: myNuancesGameId,
      scenarioSessionId: id,
      scenarioStepId: card.id,
      actor,
      text: revealed
        ? [card.prompt, ...named.map(({ name, text }) => `${name}: ${text}`)].join('\n\n')
        : `${card.prompt}\n${invitation}`,
      scenarioReveal: revealed,
      questionAnswer: revealed ? { question: card.prompt, answers: named } : undefined,
      notificationFor: notify ? otherPerson(actor) : undefined,
      notificationText: `${myNuancesTitle}\n${revealed ? result : invitation}`,
    },
    time,
    revealed && !old?.endedAt ? 'latest' : 'preserve',
  );
}
