/*
 * Turns the stored favourites into rows that can be shown, in their stored order. Each favourite
 * is looked up by kind and id, among the date ideas or in several sources of games, and brought
 * into one common shape. What can't be found, or isn't meant for this person, drops out of the
 * result but stays in the stored list.
 */
import { catalogueInfo } from '@/domain/activities/activityInfo';
import { type ActivityInfo, activityCatalog } from '@/domain/activities/builtInGames';
import { materialAudienceAllows } from '@/domain/activities/catalogueDisplay';
import { dates } from '@/domain/activities/texts/builtInDates';
import { catalogueMaterial, guessCollectionOf } from '@/domain/catalogue/liveCatalogue';
import { type AdultRules, adultContentAllowed } from '@/domain/pair/adultContent';
import type { PairState } from '@/domain/records/pairState';
import type { FavoriteActivity } from '@/domain/records/preferences';

/**
 * The tier decides twice: whether the row may appear without adult content, and which badge it
 * gets.
 */
type Shown = { title: string; detail: string; icon: string; tier: ActivityInfo['tier'] };

export type FavouriteRow = Shown & { item: FavoriteActivity };

/**
 * The favourites that this person can open. The pair shares the list, but each partner has their own setting for adult
 * content, and some cards are only for men or only for women.
 */
export function favouriteRows(
  state: AdultRules & Pick<PairState, 'favoriteActivities' | 'customGames'>,
  gender: string | null | undefined,
): FavouriteRow[] {
  const adult = adultContentAllowed(state);
  // Games with these ids get no row, even if a lookup would find them.
  const written = new Set(['author-morva', ...state.customGames.map(({ id }) => id)]);
  return state.favoriteActivities.flatMap((item) => {
    const { kind, id } = item;
    if (kind === 'game' && !materialAudienceAllows(catalogueMaterial(id), gender)) return [];
    const shown = kind === 'date' ? dateIdea(id) : kind === 'game' && !written.has(id) && game(id);
    // A failed lookup gives undefined or false, and both end as no row. With adult content off,
    // only classic rows pass: a guessing collection marked as adult becomes spicy and is left out.
    return shown && (adult || shown.tier === 'classic') ? { ...shown, item } : [];
  });
}

function dateIdea(id: string): Shown | undefined {
  const idea = dates.find((date) => date.id === id);
  return (
    idea && {
      title: idea.title,
      detail: `${idea.duration} · ${idea.category}`,
      icon: 'moon',
      tier: 'classic',
    }
  );
}

/**
 * The order of the lookups matters: first the one fixed id, then the guessing collections, then
 * the live catalogue, and the built-in games only if the catalogue has no material with this id.
 */
function game(id: string): Shown | undefined {
  if (id === 'wish-cards-dark-2')
    return { title: 'Табу', detail: 'Свидания · 18+', icon: 'moon', tier: 'extreme' };

  const guess = guessCollectionOf(id);
  if (guess) {
    const detail = `${guess.minutes} мин · На одном устройстве`;
    return { title: guess.title, detail, icon: 'help-circle', tier: guess.adult ? 'spicy' : 'classic' };
  }

  const material = catalogueMaterial(id);
  const info = material ? catalogueInfo(material) : activityCatalog.find((builtIn) => builtIn.id === id);
  if (!info) return undefined;
  // Catalogue material shows its subtitle as the detail, a built-in game its minutes.
  return {
    title: info.title,
    detail: material ? info.subtitle : info.minutes,
    icon: info.icon,
    tier: info.tier,
  };
}
