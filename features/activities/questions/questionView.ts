import { otherAnswerDay } from '@/domain/activities/answeredQuestions';
import { validActivityAnswer } from '@/domain/activities/answers';
import { questionCategory } from '@/domain/activities/questionCategories';
import {
  scenarioStepRevealed,
  scenarioStepSkipped,
  sessionOrganizer,
} from '@/domain/activities/questionSteps';
import type { Person } from '@/domain/base/common';
import type { MaterialCard } from '@/domain/catalogue/types';
import { adultActivityAllowed } from '@/domain/pair/adultContent';
import { authorName, otherPerson } from '@/domain/pair/persons';
import type { PairState } from '@/domain/records/pairState';
import type { ScenarioSession } from '@/domain/records/sessions';
import type { ActivityReply } from '@/features/activities/answers/ActivityAnswerPanel';
import { type Asked, isOneWay } from './questionSession';

/**
 * What the person who looks at a card may know of it. The device has the partner's answer as soon as it is given, but
 * this contains it only once it is `revealed`, so no screen that draws this can show it too early.
 */
export type QuestionView = {
  card: MaterialCard;
  oneWay: boolean;
  ownAnswer: string | undefined;
  skipped: boolean;
  revealed: boolean;
  adultBlocked: boolean;
  /** Whether this person can give their first answer. */
  answerable: boolean;
  /** Whether this person can still change their answer: the partner hasn't answered yet. */
  changeable: boolean;
  replies: ActivityReply[];
};

export function questionView(
  state: PairState,
  asked: Asked,
  session: ScenarioSession | undefined,
  now: number,
): QuestionView {
  const { question, activityKind } = asked;
  const person = state.activePerson;
  const partner = otherPerson(person);
  const card = session?.cards[0] ?? question;
  const answers = session?.answers[card.id] ?? {};
  const ownAnswer = answers[person];

  const oneWay = isOneWay(asked, session);
  const skipped = session !== undefined && scenarioStepSkipped(session, card.id);
  const revealed = session !== undefined && scenarioStepRevealed(session, card.id);
  const adult =
    activityKind === 'question' && questionCategory(session?.questionCategory ?? question.category)?.adult;
  const adultBlocked = Boolean(adult) && !adultActivityAllowed(state);
  const partnersCard = oneWay && session !== undefined && sessionOrganizer(session) !== person;

  const nameOf = (by: Person) =>
    [authorName(state, by), session && otherAnswerDay(session, card.id, by, now)].filter(Boolean).join(' · ');
  const open = (by: Person): ActivityReply => ({ person: by, name: nameOf(by), value: answers[by] });
  let replies: ActivityReply[] = [];
  if (revealed) replies = oneWay ? [open(session.organizer ?? person)] : [open(partner), open(person)];
  else if (ownAnswer) replies = [open(person)];
  else if (!oneWay && answers[partner])
    // If the partner answered on another day, `nameOf` adds that day to the name: in a question like «Чем тебя сегодня
    // кормили?», «сегодня» means the day of the answer.
    replies = [{ person: partner, name: nameOf(partner), locked: true }];

  const answerable = !ownAnswer && !skipped && !adultBlocked && !partnersCard;
  // A person can change their answer only until the partner has answered, too. After that, the answers are shown to
  // both of them.
  const hasPartners = answers[partner] || session?.answerPreload?.person === partner;
  const isWaiting = Boolean(ownAnswer) && !hasPartners && !skipped && !revealed && !adultBlocked;
  const changeable = isWaiting && !card.agreement && card.answerFormat !== 'action';
  return { card, oneWay, ownAnswer, skipped, revealed, adultBlocked, answerable, changeable, replies };
}

export function acceptsAnswer({ card, answerable, changeable }: QuestionView, answer: string): boolean {
  return (
    (answerable || changeable) &&
    validActivityAnswer(card, answer) &&
    (!card.options?.length || card.options.includes(answer))
  );
}
