import { catalogueMaterial, guessCollectionOf, materialAdult } from '@/domain/catalogue/liveCatalogue';
import { type AdultRules, adultContentAllowed, HIDDEN_SUBJECT } from '@/domain/pair/adultContent';
import type { SharedEvent } from '@/domain/records/calendar';
import type { ChatMessage } from '@/domain/records/dialogue';
import type { PairState, Person } from '@/domain/records/pairState';
import type { ScenarioSession } from '@/domain/records/sessions';
import { activityInfo } from './activityInfo';
import { authoredIsAdult } from './catalogueDisplay';
import { dateInterestMaterial } from './dateInterest';
import { questionCategory } from './questionCategories';

// One partner may use activities for adults while the other has 18+ switched off or isn't of age. The other one then
// reads `HIDDEN_SUBJECT` in place of all that is about these activities: cards, quotes, pins, moments and notices.

type Written = Pick<PairState, 'customGames'>;
type Played = Written & Partial<Pick<PairState, 'aiCards'>>;

export function isAdultActivity({ customGames }: Written, id: string | undefined): boolean {
  if (!id) return false;
  const material = catalogueMaterial(id);
  if (material) return materialAdult(material);
  const guess = guessCollectionOf(id);
  if (guess) return guess.adult === true;
  const written = customGames.find((game) => game.id === id);
  return written ? authoredIsAdult(written) : activityInfo(id).tier !== 'classic';
}

export function isAdultSession(state: Played, session: ScenarioSession): boolean {
  const { catalogueId, gameId, rewardGameId, sourceQuestionId } = session;
  return (
    questionCategory(session.questionCategory)?.adult === true ||
    [catalogueId, gameId, rewardGameId].some((id) => isAdultActivity(state, id)) ||
    state.aiCards?.some(({ id, adult }) => adult && id === sourceQuestionId) === true
  );
}

export const hidesSession = (
  state: Played & AdultRules,
  session: ScenarioSession,
  reader: Person = state.activePerson,
): boolean => !adultContentAllowed(state, reader) && isAdultSession(state, session);

/** A plan as one partner sees it. If it is for an adult activity and they may not see 18+, its subject is hidden. */
export const readablePlan = (state: Written, plan: SharedEvent, adultAllowed: boolean): SharedEvent =>
  isAdultActivity(state, plan.activity?.id) && !adultAllowed
    ? { ...plan, title: HIDDEN_SUBJECT, note: undefined, activity: undefined }
    : plan;

/**
 * Some activities ask only one partner, and the other gets the answer as an ordinary message. The message has no field
 * for the session in which the answer was given, so its id begins with this mark and goes on with the session's id.
 */
const ALONE = 'one-way:';
export const aloneMessageId = (sessionId: string) => ALONE + sessionId;
export const isOfOneAlone = (messageId: string) => messageId.startsWith(ALONE);

/** The activities that a message is about. */
function subjectsOf(state: Pick<PairState, 'sharedEvents'>, message: ChatMessage): string[] {
  const { gameId, dateId, takenAt, invitation, eventKind, targetId } = message;
  const plan = eventKind === 'calendar' && state.sharedEvents.find((event) => event.id === targetId);
  return [
    gameId,
    dateId,
    takenAt,
    invitation?.gameId,
    invitation?.dateId,
    dateInterestMaterial(message)?.id,
    plan ? plan.activity?.id : undefined,
  ].flatMap((subject) => subject || []);
}

/** Whether the message is about something for adults, whoever reads it. */
export function isAdultMessage(
  state: Written & Pick<PairState, 'sharedEvents'>,
  message: ChatMessage,
): boolean {
  return message.adult === true || subjectsOf(state, message).some((id) => isAdultActivity(state, id));
}

function hidesSubject(state: Written & AdultRules, message: ChatMessage): boolean {
  // `isAdultMessage` comes last, since it loads the catalogue. That would slow down the start of the application.
  return (
    (message.adult || subjectsOf(state, message).length > 0) &&
    !adultContentAllowed(state) &&
    isAdultMessage(state, message)
  );
}

/** The message as the active person may see it: without its content where 18+ is hidden from them. */
export const withoutAdultSubject = (state: Written & AdultRules, message: ChatMessage): ChatMessage =>
  hidesSubject(state, message) ? hiddenMessage(message) : message;

/** The message without its content. Who wrote it, when, its reactions and its pin stay. */
export function hiddenMessage({
  id,
  from,
  time,
  createdAt,
  actor,
  notificationFor,
  newsForBoth,
  systemEvent,
  reactions,
  pinnedAt,
}: ChatMessage): ChatMessage {
  const left = { actor, notificationFor, newsForBoth, systemEvent, reactions, pinnedAt };
  return { id, from, time, createdAt, text: HIDDEN_SUBJECT, notificationText: HIDDEN_SUBJECT, ...left };
}
