import type { PairState, Person } from '@/domain/records/pairState';

export const persons: readonly Person[] = ['me', 'partner'];

export function otherPerson(person: string): Person {
  return person === 'me' ? 'partner' : 'me';
}

/** A member's name as this device shows it. Without a name they are "Я" on their own device, and else «Партнёр». */
export function memberName(
  state: Pick<PairState, 'activePerson' | 'selfName' | 'partnerName'>,
  person: Person = state.activePerson,
): string {
  const name = person === 'me' ? state.selfName : state.partnerName;
  return displayPersonName(name, person === state.activePerson ? 'Я' : undefined);
}

/** «Партнёр» stands in for a name that isn't known yet. Within a sentence it is written with a small letter. */
export const asWordWithin = (sentence: string): string =>
  sentence.replace(/([а-яё,] )Партнёр(?![а-яё])/g, '$1партнёр');

export function displayPersonName(name: string | null | undefined, fallback = 'Партнёр'): string {
  return name?.trim() ? name : fallback;
}

type Names = Pick<PairState, 'activePerson' | 'selfName' | 'partnerName'>;

/** The names to show under what was written. Somebody who has left the pair keeps their name there. */
export const authorNames = ({
  activePerson,
  selfName,
  partnerName,
  formerNames = {},
}: Names & Pick<PairState, 'formerNames'>): Names => ({
  activePerson,
  selfName: selfName || formerNames.me || '',
  partnerName: partnerName || formerNames.partner || '',
});

/** Like `memberName`, but a partner who has left the pair keeps their name. */
export const authorName = (state: Parameters<typeof authorNames>[0], person: Person): string =>
  memberName(authorNames(state), person);
