import { formatLocal, validTimeZone as validSurpriseTimezone, withTimeZone } from '@/domain/base/localTime';
import { fields, isFiniteNumber, isId, isPerson, isText, optional } from '@/domain/base/shapes';
import { catalogueMaterial, materialAdult } from '@/domain/catalogue/liveCatalogue';
import { upsertDialogueEvent } from '@/domain/dialogue/dialogueEvents';
import { adultActivityAllowed } from '@/domain/pair/adultContent';
import { otherPerson } from '@/domain/pair/persons';
import type { DateSurprise } from '@/domain/records/dates';
import type { PairState, Person } from '@/domain/records/pairState';
import type { DateSurpriseAction } from '@/store/actions';
import { restoreRecords } from '@/store/restoreRecords';

export { validSurpriseTimezone };

/**
 * One partner plans a date in secret. The other is told when it will be and what to prepare, but never which
 * date it is.
 */

export const dateSurpriseTitle = 'Приглашаю на тайное свидание';

const ID_LENGTH = 200;
const PREPARATION_LENGTH = 3000;
const leads: readonly unknown[] = [null, 60, 120, 1440] satisfies DateSurpriseAction['leadMinutes'][];

// --- What the screens read

type When = Pick<DateSurprise, 'scheduledAt' | 'timezone'>;

export const dateSurpriseKey = (id: string): string => `date-surprise:${id}`;

export function dateSurpriseWhen({ scheduledAt, timezone }: When): string {
  return withTimeZone(timezone, () => dayAndClock(scheduledAt));
}

/** What whoever is invited gets to read. */
export const dateSurpriseText = (surprise: When & Pick<DateSurprise, 'preparation'>, byOwnClock?: string) =>
  [dateSurpriseTitle, dateSurpriseWhen(surprise), byOwnClock, surprise.preparation]
    .filter(Boolean)
    .join('\n');

/** For whoever lives by other clocks than the partner who has planned it. */
export function dateSurpriseByOwnClock(surprise: When): string | undefined {
  const own = dayAndClock(surprise.scheduledAt);
  return own === dateSurpriseWhen(surprise) ? undefined : `По твоим часам: ${own}`;
}

const dayAndClock = (time: number) =>
  formatLocal(time, { day: 'numeric', month: 'long', hour: '2-digit', minute: '2-digit' });

/** What a person may know: nothing of the partner's surprises before the time, and never the date itself. */
export function dateSurprisesFor(
  { dateSurprises = [] }: Partial<Pick<PairState, 'dateSurprises'>>,
  person: Person,
): DateSurprise[] {
  return dateSurprises.flatMap((surprise) => {
    if (surprise.createdBy === person) return [surprise];
    const { materialId: _, ...invitation } = surprise;
    return surprise.notifiedAt === undefined ? [] : [invitation];
  });
}

// --- How they change

export function reduceDateSurprise(state: PairState, action: DateSurpriseAction): PairState {
  if (action.type !== 'DATE_SURPRISE_CREATE') return state;
  const { id, scheduledAt, preparation, timezone, leadMinutes, now: createdAt = Date.now() } = action;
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

  const surprise: DateSurprise = {
    id,
    materialId: material.id,
    createdBy: state.activePerson,
    createdAt,
    scheduledAt,
    remindAt,
    preparation: preparation.trim(),
    timezone,
  };
  const next = { ...state, dateSurprises: [...dateSurprises, surprise] };
  const isAlone = !(state.activePerson === 'me' ? state.partnerName : state.selfName);
  // The server delivers those for a later time when it has come, and the others once somebody is there.
  return remindAt === createdAt && !isAlone ? deliverDateSurprise(next, id, createdAt) : next;
}

/** Tells the partner, once and not before the time. */
export function deliverDateSurprise(state: PairState, id: string, notifiedAt: number): PairState {
  const surprise = state.dateSurprises?.find((each) => each.id === id);
  if (!surprise || surprise.notifiedAt !== undefined || !(notifiedAt >= surprise.remindAt)) return state;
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
  // The message shows its time of day in the same zone as the date.
  return withTimeZone(timezone, () =>
    upsertDialogueEvent(
      { ...state, dateSurprises },
      { kind: 'invitation', key, status: 'pending' },
      message,
      notifiedAt,
    ),
  );
}

// --- Stored surprises

const isSurprise = fields<DateSurprise>({
  id: isId,
  materialId: optional(isText),
  createdBy: isPerson,
  createdAt: isFiniteNumber,
  scheduledAt: isFiniteNumber,
  remindAt: isFiniteNumber,
  preparation: (text) => isText(text) && text.length <= PREPARATION_LENGTH,
  timezone: validSurpriseTimezone,
  notifiedAt: optional(isFiniteNumber),
});

export function restoreDateSurprises(stored: unknown): DateSurprise[] {
  return restoreRecords(stored, (value) =>
    isSurprise(value) && value.scheduledAt > value.createdAt ? value : undefined,
  );
}
