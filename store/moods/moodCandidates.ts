import { activityCatalog } from '@/domain/activities/builtInGames';
import { serverNow } from '@/domain/base/clocks';
import { dayStamp } from '@/domain/base/localTime';
import { repeats, validDate } from '@/domain/calendar/calendarRules';
import { catalogueMaterial, catalogueMaterials } from '@/domain/catalogue/liveCatalogue';
import type { SelectionProfile } from '@/domain/catalogue/types';
import { moodDayStamp, moodProfileFits, moodSelection } from '@/domain/moods/moodRules';
import { persons } from '@/domain/pair/persons';
import type { MaterialReference, MoodFeedbackEntry, MoodRecord } from '@/domain/records/moods';
import type { PairState, Person } from '@/domain/records/pairState';
import { favoriteKey } from '@/store/favourites';
import { lineText } from '@/store/notes/noteDocument';
import { currentMood } from './currentMood';
import { type MoodCandidate, noteChecks, OWN_PRIORITY, resolveMoodMaterial } from './moodMaterials';

/**
 * Names the situation for which something is proposed or recommended: the day and the moods of both. It changes with
 * each new mood, and every morning. Both phones make the same text of it.
 */
export function moodContext(state: Pick<PairState, 'moods'>, time: number = serverNow()): string {
  const moods = persons.map((person) => {
    const mood = currentMood(state, person, time);
    return mood && [mood.value, mood.at, mood.care ?? '', mood.need ?? ''];
  });
  return JSON.stringify([moodDayStamp(time), ...moods]);
}

export type MoodCandidateOptions = {
  /** With `forced`: if only one partner has said how they feel, go by that mood alone. */
  useKnownMoods?: boolean;
  /** If both want sex, also take activities that aren't sexual. */
  includeNonsexual?: boolean;
};

/** Sorts alike on both phones, whatever their language is. Both partners have to be shown the same. */
const collator = new Intl.Collator('ru');

/**
 * What suits both moods of today, the best first.
 *
 * @param forced rank the references even when not both have said how they feel
 */
export function moodCandidates(
  state: PairState,
  time: number = serverNow(),
  references: readonly MaterialReference[] = ownReferences(state, time),
  forced = false,
  { useKnownMoods = false, includeNonsexual = false }: MoodCandidateOptions = {},
): MoodCandidate[] {
  const me = currentMood(state, 'me', time);
  const partner = currentMood(state, 'partner', time);
  const both = me !== null && partner !== null;
  if (!both && !forced) return [];

  const moods = both || useKnownMoods ? [me, partner].filter((mood) => mood !== null) : [];
  const someoneLow = moods.some(isLow);
  const preparationBy = both ? preparer(me, partner) : undefined;
  const choices = latestChoices(state.moodFeedback);
  const favourites = new Set(state.favoriteActivities.map(favoriteKey));

  return references
    .flatMap((reference): MoodCandidate[] => {
      const candidate = resolveMoodMaterial(state, reference, time, false);
      if (!candidate) return [];
      const { key, profile } = candidate;
      const isGame = reference.kind === 'game';
      // A card that is meant only for women or only for men is answered by one partner, so it is nothing to do
      // together.
      if (isGame && catalogueMaterial(reference.id)?.respondentGender) return [];
      if (!moodProfileFits(moods, profile, includeNonsexual)) return [];
      if (profile.preparation && someoneLow && !preparationBy) return [];
      const feedback = persons.map((person) => choices.get(`${person}:${key}`));
      if (feedback.includes('different')) return [];

      let { priority } = candidate;
      if (isGame && favourites.has(favoriteKey({ kind: 'game', id: reference.id }))) priority = OWN_PRIORITY;
      priority += REPEAT_BONUS * feedback.filter((choice) => choice === 'repeat').length;
      for (const mood of moods) priority += preferenceBonus(mood, profile);
      return [{ ...candidate, priority, ...(profile.preparation && preparationBy && { preparationBy }) }];
    })
    .sort((a, b) => b.priority - a.priority || collator.compare(a.key, b.key));
}

const REPEAT_BONUS = 12;

const isLow = (mood: MoodRecord): boolean => mood.value === 'На нуле' || moodSelection(mood).maxEnergy === 1;

/** Who prepares the activity that is proposed: if just one of the two has no strength, the other one. */
function preparer(me: MoodRecord, partner: MoodRecord): Person | undefined {
  if (isLow(me) === isLow(partner)) return undefined;
  return isLow(me) ? 'partner' : 'me';
}

export function latestChoices(
  feedback: readonly MoodFeedbackEntry[],
): Map<string, MoodFeedbackEntry['choice']> {
  return new Map(feedback.map((entry) => [`${entry.person}:${entry.materialKey}`, entry.choice]));
}

function preferenceBonus(mood: MoodRecord, { intents = [] }: SelectionProfile): number {
  const met = moodSelection(mood).prefer.filter((intent) => intents.includes(intent)).length;
  return Math.min(24, met * (mood.need ? 12 : 6));
}

/** Everything that could be recommended to the pair: its own wishes, lists and plans, the catalogue, the day's task. */
function ownReferences(state: PairState, time: number): MaterialReference[] {
  const today = dayStamp(time);
  const lists = state.notes.filter(({ visibility }) => visibility !== 'private');
  const plans = state.sharedEvents.filter(
    (event) =>
      event.visibility !== 'private' &&
      validDate(event.isoDate) &&
      (event.isoDate >= today || repeats(event)),
  );
  const references = (kind: MaterialReference['kind'], items: readonly { id: string }[]) =>
    items.map(({ id }): MaterialReference => ({ kind, id }));
  return [
    ...references(
      'wish',
      state.wishes.filter(({ done }) => !done),
    ),
    ...lists.flatMap((note) =>
      noteChecks(note)
        .filter((item) => !item.done && lineText(item).trim())
        .map((item): MaterialReference => ({ kind: 'check', id: note.id, itemId: item.id })),
    ),
    ...state.savedDates.map((id): MaterialReference => ({ kind: 'date', id })),
    ...references('event', plans),
    ...references('memory', state.memories),
    ...references('game', catalogueMaterials),
    ...references(
      'game',
      activityCatalog.filter(({ id }) => id === 'tic-tac-toe' || id === 'draw'),
    ),
    { kind: 'task', id: today },
  ];
}
