import { serverNow } from '@/domain/base/clocks';
import { validTimeZone as validSurpriseTimezone, withTimeZone } from '@/domain/base/localTime';
import { fields, isFiniteNumber, isId, isPerson, isText, oneOf, optional } from '@/domain/base/shapes';
import { dayLabel } from '@/domain/calendar/calendarRules';
import { catalogueMaterial, materialAdult } from '@/domain/catalogue/liveCatalogue';
import { upsertDialogueEvent } from '@/domain/dialogue/dialogueEvents';
import { voice } from '@/domain/dialogue/dialogueTexts';
import { adultActivityAllowed } from '@/domain/pair/adultContent';
import { memberName, otherPerson } from '@/domain/pair/persons';
import type { DateSurprise } from '@/domain/records/dates';
import type { PairState, Person } from '@/domain/records/pairState';
import type { PairFavorite } from '@/domain/records/preferences';
import type { DateSurpriseAction } from '@/store/actions';
import { restoreRecords } from '@/store/restoreRecords';

export { validSurpriseTimezone };

/**
 * One partner plans a date in secret. The other is told when it will be and what to prepare, but never which
 * date it is.
 */

export const dateSurpriseTitle = 'Приглашаю на тайное свидание';

const DAY = 86_400_000;
const ID_LENGTH = 200;
const PREPARATION_LENGTH = 3000;
const leads: readonly unknown[] = [null, 60, 120, 1440] satisfies DateSurpriseAction['leadMinutes'][];

// --- Texts about a secret date, and who may know of it

type When = Pick<DateSurprise, 'createdAt' | 'scheduledAt' | 'timezone'>;

export const dateSurpriseKey = (id: string): string => `date-surprise:${id}`;

export function dateSurpriseWhen(surprise: When): string {
  return withTimeZone(surprise.timezone, () => dayAndClock(surprise));
}

/** What the invited partner reads. */
export const dateSurpriseText = (surprise: When & Pick<DateSurprise, 'preparation'>, byOwnClock?: string) =>
  [dateSurpriseTitle, dateSurpriseWhen(surprise), byOwnClock, surprise.preparation]
    .filter(Boolean)
    .join('\n');

/** The date's time in the reader's own time zone, where that differs from the planner's. */
export function dateSurpriseByOwnClock(surprise: When): string | undefined {
  const own = dayAndClock(surprise);
  return own === dateSurpriseWhen(surprise) ? undefined : `По твоим часам: ${own}`;
}

const dayAndClock = ({ scheduledAt, createdAt }: When) =>
  dayLabel(scheduledAt, createdAt, { hour: '2-digit', minute: '2-digit' });

/**
 * The surprises as a person may see them. A surprise of the partner is left out until this person has been told of it,
 * and never says what the two will do (`materialId`), nor anything by which they could guess it (`marked`).
 */
export function dateSurprisesFor(
  { dateSurprises = [] }: Partial<Pick<PairState, 'dateSurprises'>>,
  person: Person,
): DateSurprise[] {
  return dateSurprises.flatMap((surprise) => {
    if (surprise.createdBy === person) return [surprise];
    const { materialId: _, marked: __, ...invitation } = surprise;
    return surprise.notifiedAt === undefined ? [] : [invitation];
  });
}

type Favourites = Pick<PairState, 'favoriteActivities' | 'dateSurprises'>;

/**
 * Whether the partner has planned this date as a surprise for the person, who mustn't guess it from a new favourite mark
 * of the partner. Until a day after it, also if it was called off, such a mark stays hidden. One that the person could
 * see when the date was planned (`marked`) would tell by vanishing, so then nothing is hidden.
 */
export function isSecretDate(
  { dateSurprises }: Favourites,
  id: string,
  person: Person,
  now: number,
): boolean {
  return dateSurprises.some(
    ({ createdBy, scheduledAt, marked, materialId }) =>
      materialId === id && createdBy !== person && !marked && scheduledAt + DAY >= now,
  );
}

/**
 * The favourites that a person may see. If both have marked a game, this person sees only their own mark: that of the
 * partner may be one that has to stay hidden.
 */
export function favouritesFor(state: Favourites, person: Person, now: number): PairFavorite[] {
  return state.favoriteActivities.flatMap((item) => {
    if (item.by && item.by !== person) return isSecretDate(state, item.id, person, now) ? [] : item;
    return item.kind === 'checkin' ? item : { ...item, by: person };
  });
}

// --- Planning a secret date, inviting the partner, and withdrawing it

export function reduceDateSurprise(state: PairState, action: DateSurpriseAction): PairState {
  if (action.type !== 'DATE_SURPRISE_CREATE') return state;
  const { id, scheduledAt, preparation, timezone, leadMinutes, now: createdAt = serverNow() } = action;
  const { dateSurprises = [] } = state;
  if (!isText(id) || !id || id.length > ID_LENGTH) return state;
  if (dateSurprises.some((surprise) => surprise.id === id)) return state;

  const material = catalogueMaterial(action.materialId);
  if (!material?.date || (materialAdult(material) && !adultActivityAllowed(state))) return state;

  if (!isFiniteNumber(scheduledAt) || scheduledAt <= createdAt || !validSurpriseTimezone(timezone))
    return state;
  if (!isText(preparation) || preparation.length > PREPARATION_LENGTH) return state;
  if (!leads.includes(leadMinutes)) return state;
  const { remindAt = leadMinutes === null ? createdAt : scheduledAt - leadMinutes * 60_000 } = action;
  if (!isFiniteNumber(remindAt) || remindAt < createdAt || remindAt > scheduledAt) return state;

  const { activePerson } = state;
  const isAlone = !(activePerson === 'me' ? state.partnerName : state.selfName);
  const marked =
    !isAlone &&
    favouritesFor(state, otherPerson(activePerson), createdAt).some(
      (item) => item.id === material.id && item.by === activePerson,
    );
  const surprise: DateSurprise = {
    id,
    materialId: material.id,
    createdBy: activePerson,
    createdAt,
    scheduledAt,
    remindAt,
    preparation: preparation.trim(),
    timezone,
    ...(action.to && { toPartner: true }),
    ...(marked && { marked }),
  };
  const next = { ...state, dateSurprises: [...dateSurprises, surprise] };
  // Any other surprise is delivered by the server: when its time has come, or once there is a partner.
  return remindAt === createdAt && !isAlone ? deliverDateSurprise(next, id, createdAt) : next;
}

/** Whether the partner is still to be told of it. */
export const awaitsDelivery = ({ notifiedAt, withdrawn }: DateSurprise): boolean =>
  notifiedAt === undefined && !withdrawn;

/** Writes the invitation into the dialogue, once, and not before `remindAt`. */
export function deliverDateSurprise(state: PairState, id: string, notifiedAt: number): PairState {
  const surprise = state.dateSurprises?.find((each) => each.id === id);
  if (!surprise || !awaitsDelivery(surprise) || !(notifiedAt >= surprise.remindAt)) return state;
  const dateSurprises = state.dateSurprises.map((each) =>
    each === surprise ? { ...surprise, notifiedAt } : each,
  );

  const { createdBy, timezone } = surprise;
  const key = dateSurpriseKey(id);
  const text = dateSurpriseText(surprise);
  const message = {
    text,
    notificationText: text,
    eventKind: 'calendar' as const,
    targetId: key,
    actor: createdBy,
    notificationFor: otherPerson(createdBy),
  };
  // The `time` of the message is written in the planner's time zone, like the time of the meeting in its text.
  return withTimeZone(timezone, () =>
    upsertDialogueEvent(
      { ...state, dateSurprises },
      { kind: 'invitation', key, status: 'pending' },
      message,
      notifiedAt,
    ),
  );
}

/**
 * Marks a surprise as withdrawn when its creator deletes the message with the invitation, whether or not that is in the
 * dialogue: it may not have been delivered yet, or the partner has deleted it. The record stays, since the notice on the
 * partner's phone still leads to it. A partner who has been told of the date reads that it is cancelled, unless both
 * know of another one at the same time.
 */
export function withdrawDateSurprise(state: PairState, messageId: string, now: number): PairState {
  const surprise = state.dateSurprises.find(({ id }) => dateSurpriseKey(id) === messageId);
  if (surprise?.createdBy !== state.activePerson) return state;
  if (surprise.withdrawn || surprise.scheduledAt <= now) return state;
  const dateSurprises = state.dateSurprises.map((each) =>
    each === surprise ? { ...surprise, withdrawn: true as const } : each,
  );
  const next = { ...state, dateSurprises };
  const isStillOn = dateSurprises.some(
    ({ scheduledAt, notifiedAt, withdrawn }) =>
      scheduledAt === surprise.scheduledAt && notifiedAt !== undefined && !withdrawn,
  );
  if (surprise.notifiedAt === undefined || isStillOn) return next;
  return upsertDialogueEvent(
    next,
    { kind: 'plan', key: `plan-cancel:${surprise.id}`, status: 'cancelled' },
    {
      text: voice.planCancelled(memberName(state), `Тайное свидание ${dateSurpriseWhen(surprise)}`),
      eventKind: 'calendar',
      targetId: surprise.id,
      actor: surprise.createdBy,
      notificationFor: otherPerson(surprise.createdBy),
    },
    now,
  );
}

// --- Reading stored secret dates

const isSurprise = fields<DateSurprise>({
  id: isId,
  materialId: optional(isText),
  createdBy: isPerson,
  createdAt: isFiniteNumber,
  scheduledAt: isFiniteNumber,
  remindAt: isFiniteNumber,
  preparation: (text) => isText(text) && text.length <= PREPARATION_LENGTH,
  timezone: validSurpriseTimezone,
  toPartner: optional(oneOf(true)),
  marked: optional(oneOf(true)),
  notifiedAt: optional(isFiniteNumber),
  withdrawn: optional(oneOf(true)),
});

export function restoreDateSurprises(stored: unknown): DateSurprise[] {
  return restoreRecords(stored, (value) =>
    isSurprise(value) && value.scheduledAt > value.createdAt ? value : undefined,
  );
}
