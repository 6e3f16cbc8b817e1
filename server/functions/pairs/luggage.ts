import { withTimeZone } from '@/domain/base/localTime';
import { birthdayEvent } from '@/domain/calendar/birthdayEvent';
import { catalogueMaterial, materialAdult } from '@/domain/catalogue/liveCatalogue';
import { withMessage } from '@/domain/dialogue/messages';
import { adultActivityAllowed } from '@/domain/pair/adultContent';
import { otherPerson } from '@/domain/pair/persons';
import { retellMyNuances } from '@/domain/questionnaire/questionnaireSaving';
import type { ChatMessage } from '@/domain/records/dialogue';
import type { Person } from '@/domain/records/pairState';
import type { Account } from '@/server/functions/accounts';
import type { Database, Services } from '@/server/functions/services';
import { reducer } from '@/store/reducer';
import { type Belongings, packBelongings, unpackBelongings, withoutBelongings } from './belongings';
import { orDamaged } from './damage';
import { makesAdult } from './incomingAction';
import { type MadeAlone, packMadeAlone, withMadeAlone, withoutMadeAlone } from './madeAlone';
import type { PairTurn } from './pairTurn';
import { hadCompany } from './pasts';
import { type Perspective, type SharedState, sharedOf, stateFor } from './sharedState';
import { reading } from './stateStore';

/**
 * What comes along with somebody who changes pairs: always what is theirs alone, and what they have made for two before
 * there was a second one.
 */
export type Luggage = {
  belongings: Belongings;
  made?: MadeAlone;
  /** What they have said to somebody who has never answered. */
  words?: ChatMessage[];
  /** Ids of dates that have never come along, since a stranger had the same ones. */
  covered?: string[];
};

export async function packLuggage(
  database: Database,
  { stored, membership }: Pick<PairTurn, 'stored' | 'membership'>,
): Promise<Luggage> {
  const { pairId, slot } = membership;
  const isPast = await hadCompany(database, pairId);
  return reading(database, stored, () =>
    orDamaged(() => ({
      belongings: packBelongings(stored.state, slot),
      made: isPast ? undefined : packMadeAlone(stored.state, slot),
    })),
  );
}

/** What stays in the pair. */
export function withoutLuggage(state: SharedState, slot: Person, { made }: Luggage): SharedState {
  const left = withoutBelongings(state, slot);
  return made ? withoutMadeAlone(left) : left;
}

/** Those who are going to be in a pair. */
export type Members = Partial<Record<Person, Account>>;

/** The pair's state once somebody has come in. What they bring passes the same checks as what they do. */
export function withLuggage(
  services: Services,
  state: SharedState,
  members: Members,
  slot: Person,
  luggage?: Luggage,
): SharedState {
  const account = members[slot] as Account;
  const { belongings, made, words = [] } = luggage ?? {};
  const profiles = { me: members.me?.profile, partner: members.partner?.profile };
  const seen = (shared: SharedState) =>
    stateFor(shared, { slot, profiles, aiSelections: services.settings.aiSelections });

  return withTimeZone(account.profile.timezone, () => {
    let next = belongings ? unpackBelongings(state, slot, belongings) : state;
    const hasBirthday = belongings?.events.some(({ profileKey }) => profileKey?.startsWith('birthday:'));
    if (!hasBirthday) next = withBirthday(services, next, slot, account);
    if (made) {
      const whole = withMadeAlone(next, slot, made);
      const sharedEvents = made.sharedEvents.filter(({ profileKey }) => !profileKey?.startsWith('birthday:'));
      next = makesAdult(seen(next), seen(whole))
        ? withMadeAlone(next, slot, { ...made, sharedEvents })
        : whole;
    }
    // The dialogue of the one still asks for what the other one has answered long ago.
    if (made && profiles.me && profiles.partner && next.personalNuances[otherPerson(slot)]) {
      next = sharedOf(next, retellMyNuances(seen(next), services.now()));
    }
    for (const message of words) next = withMessage(next, { ...message, from: slot });
    const isAllowed = adultActivityAllowed(seen(next));
    const dateSurprises = next.dateSurprises.filter(({ materialId, notifiedAt }) => {
      const material = catalogueMaterial(materialId ?? '');
      return isAllowed || notifiedAt !== undefined || !material || !materialAdult(material);
    });
    return { ...next, dateSurprises };
  });
}

/** For whoever has none in the calendar: the set-up may have written it into an earlier pair, or not at all. */
function withBirthday(
  { now, settings }: Services,
  shared: SharedState,
  slot: Person,
  { profile }: Account,
): SharedState {
  const { birthday, nickname } = profile;
  if (!birthday) return shared;
  const event = birthdayEvent(shared.sharedEvents, slot, nickname?.trim() ?? '', birthday);
  const perspective: Perspective = {
    slot,
    profiles: { [slot]: profile },
    aiSelections: settings.aiSelections,
  };
  return sharedOf(shared, reducer(stateFor(shared, perspective), { type: 'EVENT_SAVE', event, now: now() }));
}
