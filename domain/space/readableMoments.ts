import { isAdultActivity, isAdultSession } from '@/domain/activities/adultSubjects';
import { adultContentAllowed, HIDDEN_SUBJECT } from '@/domain/pair/adultContent';
import type { SavedMoment } from '@/domain/records/moments';
import type { PairState } from '@/domain/records/pairState';
import { momentActivity } from './moments';

/**
 * The moments and photos to show. If the active person has 18+ switched off, moments for adults come without content.
 */
export function readableMoments(state: PairState): Pick<PairState, 'savedMoments' | 'memories'> {
  const { savedMoments, memories } = state;
  if (adultContentAllowed(state)) return { savedMoments, memories };
  const { moments: adult, mediaIds } = adultMoments(state);
  if (adult.size === 0) return { savedMoments, memories };
  return {
    savedMoments: savedMoments.map((moment) => (adult.has(moment) ? hidden(moment) : moment)),
    // The photos of a hidden moment are left out as well. Otherwise the timeline would show them without the moment.
    memories: memories.filter(({ id }) => !mediaIds.has(id)),
  };
}

/** All moments for adults and the ids of their photos, whether or not the active person may see them. */
export function adultMoments(state: PairState): { moments: Set<SavedMoment>; mediaIds: Set<string> } {
  const moments = (state.savedMoments ?? []).filter((moment) => isAboutAdults(state, moment));
  return { moments: new Set(moments), mediaIds: new Set(moments.flatMap(({ mediaIds }) => mediaIds)) };
}

type Around = Parameters<typeof momentActivity>[0] & Parameters<typeof isAdultSession>[0];

/**
 * Prepares a moment that a person takes along into another pair. The game or date that it is about can't be looked up
 * in that pair, so the moment itself gets the id of the game or date, and whether it is for adults.
 */
export function withOccasion(state: Around, moment: SavedMoment): SavedMoment {
  const gameId = moment.gameId ?? momentActivity(state, moment.source);
  return { ...moment, ...(gameId && { gameId }), ...(isAboutAdults(state, moment) && { adult: true }) };
}

function isAboutAdults(state: Around, { source, gameId, adult }: SavedMoment): boolean {
  if (adult) return true;
  const mayBeSession = source.kind === 'game' || source.kind === 'question';
  const session = mayBeSession && state.scenarioSessions.find(({ id }) => id === source.id);
  return session
    ? isAdultSession(state, session)
    : isAdultActivity(state, gameId ?? momentActivity(state, source));
}

const hidden = (moment: SavedMoment): SavedMoment => ({
  ...moment,
  title: HIDDEN_SUBJECT,
  question: undefined,
  gameId: undefined,
  cover: undefined,
  answers: {},
  paired: false,
  mediaIds: [],
});
