import { materialAudienceAllows } from '@/domain/activities/catalogueDisplay';
import { inferQuestionCategory } from '@/domain/activities/questionCategories';
import { catalogueMaterial, materialAdult } from '@/domain/catalogue/liveCatalogue';
import { adultActivityAllowed } from '@/domain/pair/adultContent';
import type { CustomGame } from '@/domain/records/games';
import type { PairState } from '@/domain/records/pairState';
import { type BrowseItem, itemGameId } from './browseItems';

/** Who may see a card of the activity browser. */

const isAdultCategory = (category?: string) => category === 'flirt' || category === 'sex';

const isAdultWriting = ({ questionCategory, questions }: CustomGame) =>
  isAdultCategory(questionCategory) || questions.some((text) => isAdultCategory(inferQuestionCategory(text)));

/** Whether a card is for adults. For a game that the pair has written itself, its questions in `state` decide. */
export function isAdultBrowseItem(item: BrowseItem, state?: Pick<PairState, 'customGames'>): boolean {
  if (item.kind === 'question') return isAdultCategory(item.question.category);
  if (item.kind !== 'game') return false;
  const material = catalogueMaterial(item.id);
  if (material) return materialAdult(material);
  const written = state?.customGames.find(({ id }) => id === item.id);
  return item.info.tier !== 'classic' || (written !== undefined && isAdultWriting(written));
}

/** Whether a card is for adults and this person may not see it now. The deck shows such a card without its texts. */
export const needsAdultConsent = (state: PairState, item: BrowseItem): boolean =>
  isAdultBrowseItem(item, state) && !adultActivityAllowed(state);

/** Whether a card is meant for people of this gender. Some materials speak only to men, or only to women. */
export function browseItemAudienceAllowed(item: BrowseItem, gender?: string | null): boolean {
  const id = itemGameId(item);
  return id === undefined || materialAudienceAllows(catalogueMaterial(id), gender);
}
