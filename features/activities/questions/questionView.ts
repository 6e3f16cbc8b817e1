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
 * How one card stands for the person who looks at it. The device holds the partner's answer from the moment it is
 * given, but it gets in here only once it is open: what is drawn from this can't give it away.
 */
export type QuestionView = {
  card: MaterialCard;
  oneWay: boolean;
  ownAnswer: string | undefined;
  skipped: boolean;
  revealed: boolean;
  adultBlocked: boolean;
  /** This person's answer is still wanted. */
  answerable: boolean;
  /** They have answered, the partner hasn't, and another answer may take its place. */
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
    // «Чем тебя сегодня кормили?» asks about the day of that answer.
    replies = [{ person: partner, name: nameOf(partner), locked: true }];

  const answerable = !ownAnswer && !skipped && !adultBlocked && !partnersCard;
  // Where the partner has answered, this one opens as it is once it has arrived.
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
