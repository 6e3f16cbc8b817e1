import { dayStamp, formatLocal } from '@/domain/base/localTime';
import { remembered } from '@/domain/base/remembered';
import { isRemoteMedia } from '@/domain/base/remoteMedia';
import { catalogueCollection, catalogueMaterial, catalogueMaterials } from '@/domain/catalogue/liveCatalogue';
import type { MaterialCard } from '@/domain/catalogue/types';
import { moodDayStamp } from '@/domain/moods/moodRules';
import { otherPerson } from '@/domain/pair/persons';
import type { PairState, Person } from '@/domain/records/pairState';
import type { ScenarioSession } from '@/domain/records/sessions';
import { isRealAnswer, mediaAnswer } from './answers';

/**
 * The id of the material or game that a session is about. For a single question, `gameId` names only the question, and
 * `rewardGameId` the material or game to which it belongs.
 */
export const askedMaterialId = ({ rewardGameId, gameId }: ScenarioSession): string =>
  rewardGameId ?? gameId.replace(/^single-question:/, '');

/**
 * For a card that the server has made for the pair: whether an answer to it counts for later cards with the same text
 * as well. It doesn't if the card is something to do (only those have an `answerFormat`), or a question about today,
 * such as «Какая песня подошла бы твоему сегодняшнему дню?».
 */
export const comesAgain = ({ id, prompt, answerFormat }: MaterialCard): boolean =>
  id.startsWith('ai-') && !answerFormat && !/сегодня|сейчас|на этой неделе/i.test(prompt);

/**
 * Makes a function that tells whether a session asks this question. Several materials have the same text, and people
 * see no difference between them, so a session with the same text counts as well.
 */
export function asking(card: MaterialCard): (session: ScenarioSession) => boolean {
  const { id } = card;
  const text = comesAgain(card) ? card.prompt : catalogueMaterial(id)?.prompt;
  return ({ activityKind, cards: [asked] }) =>
    activityKind === 'question' && (asked?.id === id || (text !== undefined && asked?.prompt === text));
}

/** Whether the partner has answered the session's current card and now waits for this person's answer. */
export function isWanted({ cards, index, answers, endedAt }: ScenarioSession, person: Person): boolean {
  if (endedAt) return false;
  const given = answers[cards[index]?.id ?? ''];
  return Boolean(given?.[otherPerson(person)]) && !given?.[person];
}

/**
 * Whether a stored answer is the one that was given on this phone. If the given one names a photo or recording by its
 * file on this phone, any stored photo or recording counts as the same: its address changes with the upload.
 */
export function isSameAnswer(known: string | undefined, given: string | undefined): boolean {
  const media = mediaAnswer(given);
  return (
    known !== undefined &&
    (known === given || Boolean(mediaAnswer(known) && media && !isRemoteMedia(media.uri)))
  );
}

/**
 * Finds an answer that a person gave in `session`, but that was stored in another session about the same question.
 *
 * @param given the answer to look for. With `now`, it must have been given at exactly this time. Without `now`, its
 * words must be the same, and sessions that had ended before this one began don't count.
 */
export function answeredElsewhere(
  { scenarioSessions }: Pick<PairState, 'scenarioSessions'>,
  session: ScenarioSession,
  given: { person: Person; answer: string; now?: number },
): ScenarioSession | undefined {
  const [question] = session.cards;
  const asksIt = question && asking(question);
  return scenarioSessions.findLast((each) => {
    if (each === session || !asksIt?.(each)) return false;
    const card = each.cards[0]?.id ?? '';
    const answer = each.answers[card]?.[given.person];
    const time = each.answeredAt?.[card]?.[given.person];
    const isEarlier = Number(each.endedAt) < session.createdAt;
    return given.now === undefined
      ? answer === given.answer && !isEarlier
      : time === given.now && isSameAnswer(answer, given.answer);
  });
}

/**
 * For a session that nobody has answered: another one about the same question, which has ended with both answers since
 * this one was created. If each partner begins a session, both answers are stored in one, and the other stays empty.
 */
export function wentOnIn(
  sessions: readonly ScenarioSession[],
  { answers, cards: [card], createdAt, invitedBy }: ScenarioSession,
  isSame = card && asking(card),
): ScenarioSession | undefined {
  if (invitedBy || Object.values(answers).some(({ me, partner }) => me || partner)) return undefined;
  return sessions.findLast(
    (each) =>
      !each.cancelledAt &&
      Number(each.endedAt) >= createdAt &&
      isSame?.(each) &&
      isStillAsked(each, createdAt),
  );
}

/**
 * Whether the answers in a session still answer its question at the time `now`. For a question about today, such as
 * «Чем тебя сегодня кормили?», they do so only until the day ends, at six in the morning.
 */
export function isStillAsked(session: ScenarioSession, now: number): boolean {
  const { id, createdAt } = session;
  // Some ids name the day of the session. By the local clock, `createdAt` may lie on the day before that one.
  const [, day] = /^(?:question|daily):(\d{4}-\d\d-\d\d):/.exec(id) ?? [];
  return (
    !isAboutToday(askedMaterialId(session)) || [day, moodDayStamp(createdAt)].includes(moodDayStamp(now))
  );
}

export const isAboutToday = (materialId: string): boolean =>
  Boolean(catalogueCollection(catalogueMaterial(materialId)?.collectionId)?.aboutToday);

/**
 * When a person has answered a card. Older versions didn't note the time. The first answer to a single question then
 * counts as given when the session was created.
 */
export function answerTime(session: ScenarioSession, cardId: string, person: Person): number | undefined {
  const { answeredAt, answers, invitedBy, createdAt } = session;
  const known = answeredAt?.[cardId]?.[person];
  if (known || !answers[cardId]?.[person] || session.cards.length > 1 || invitedBy) return known;
  const both = answers[cardId]?.me && answers[cardId]?.partner;
  return both && !answeredAt?.[cardId] ? undefined : createdAt;
}

/**
 * The day of an answer, such as «5 марта», unless it is the day when the session ended or, in an open session, today.
 */
export function otherAnswerDay(
  session: ScenarioSession,
  cardId: string,
  person: Person,
  now: number,
): string | undefined {
  const given = answerTime(session, cardId, person);
  const shown = session.endedAt ?? now;
  // By `moodDayStamp`, the hours until six in the morning still belong to the evening before.
  const isSameDay = (dayOf: (time: number) => string) => given !== undefined && dayOf(given) === dayOf(shown);
  if (given === undefined || isSameDay(dayStamp) || isSameDay(moodDayStamp)) return undefined;
  return formatLocal(given, { day: 'numeric', month: 'long' });
}

const answeredBy = (person: Person) =>
  remembered((sessions: readonly ScenarioSession[]) =>
    sessions
      .filter(({ cards, answers }) => cards.every(({ id }) => isRealAnswer(answers[id]?.[person])))
      .map((session) => ({
        session,
        at: answerTime(session, session.cards[0]?.id ?? '', person) ?? session.endedAt ?? session.createdAt,
      }))
      .sort((one, other) => one.at - other.at),
  );

const answered = { me: answeredBy('me'), partner: answeredBy('partner') };

/**
 * The materials that the active person has answered, the longest ago first. Several may ask the same: an answer to one
 * is an answer to all.
 */
export function answeredMaterialIds(
  { scenarioSessions, activePerson }: Pick<PairState, 'scenarioSessions' | 'activePerson'>,
  now: number,
): string[] {
  const texts = new Map<string, number>();
  for (const { session, at } of answered[activePerson](scenarioSessions)) {
    const text = catalogueMaterial(askedMaterialId(session))?.prompt;
    if (text && isStillAsked(session, now)) texts.set(text, at);
  }
  return catalogueMaterials
    .filter(({ prompt }) => texts.has(prompt))
    .sort((one, other) => Number(texts.get(one.prompt)) - Number(texts.get(other.prompt)))
    .map(({ id }) => id);
}
