import { activityInfo, catalogueInfo } from '@/domain/activities/activityInfo';
import { type ActivityInfo, activityCatalog } from '@/domain/activities/builtInGames';
import type { PoolQuestion } from '@/domain/activities/questionCategories';
import {
  catalogueCollection,
  catalogueMaterial,
  catalogueMaterials,
  catalogueSections,
  collectionMaterials,
  guessCollections,
  guessGameId,
} from '@/domain/catalogue/liveCatalogue';
import type { GuessCollection, IndexedMaterial } from '@/domain/catalogue/types';
import { questionPool } from '@/domain/recommendation/questionPool';
import type { PairState } from '@/domain/records/pairState';

/** The cards that the activity browser shows. They are the same for every pair, and change when the catalogue does. */

export type BrowseGame = {
  kind: 'game';
  key: string;
  /** The id of a material or of a built-in game, or "guess:" and the id of a guess collection. */
  id: string;
  info: ActivityInfo;
  /** Materials are "scenarios", the rest "games". */
  section: 'scenarios' | 'games';
};

/** One card of the deck. Its key is its kind, ":" and its id, such as "game:alias". */
export type BrowseItem =
  | BrowseGame
  | { kind: 'question'; key: string; question: PoolQuestion }
  | { kind: 'task'; key: string; id: string }
  | { kind: 'date'; key: string; id: string };

/** The games with a tile on the tab «Игры». The tile opens the activity browser at the card of its game. */
const browseGameIds = catalogueSections.flatMap((section) =>
  section.kind === 'games' ? section.gameIds : [],
);

function gameItem(id: string, info: ActivityInfo, section: BrowseGame['section']): BrowseGame {
  return { kind: 'game', key: `game:${id}`, id, info, section };
}

export const materialItem = (material: IndexedMaterial): BrowseGame =>
  gameItem(material.id, catalogueInfo(material), 'scenarios');

function questionItem(question: PoolQuestion): BrowseItem {
  return { kind: 'question', key: `question:${question.id}`, question };
}

const commonQuestions = () => questionPool({ customGames: [] });

/** All cards that can be browsed: materials of the catalogue, games, and questions. No question comes twice. */
export function activityItems(_state: PairState): BrowseItem[] {
  return [
    ...catalogueMaterials.map(materialItem),
    ...activityCatalog
      .filter(({ id }) => browseGameIds.includes(id))
      .map((info) => gameItem(info.id, info, 'games')),
    ...commonQuestions()
      .filter(({ id }) => !catalogueMaterial(id))
      .map(questionItem),
  ];
}

/** @param category for the section "questions": only those of this category. Other sections ignore it */
export function sectionItems(state: PairState, section: string, category?: string): BrowseItem[] {
  switch (section) {
    case 'guess':
      return guessCollections.map(guessPreviewInfo).map((info) => gameItem(info.id, info, 'games'));
    case 'questions':
      return commonQuestions()
        .filter((question) => !category || question.category === category)
        .map(questionItem);
    case 'scenarios':
    case 'tasks':
      return activityItems(state).filter(
        (item) => item.kind === 'task' || (item.kind === 'game' && item.section === 'scenarios'),
      );
    case 'games':
      return activityItems(state).filter((item) => item.kind === 'game' && item.section === 'games');
    default:
      return activityItems(state).filter(
        (item) => item.kind === 'date' || (item.kind === 'game' && catalogueMaterial(item.id)?.date),
      );
  }
}

/** The materials of a collection. If the id is that of a game, the game itself and the questions that come from it. */
export function collectionItems(state: PairState, collectionId: string): BrowseItem[] {
  if (catalogueCollection(collectionId)) return collectionMaterials(collectionId).map(materialItem);
  return activityItems(state).filter((item) => itemGameId(item) === collectionId);
}

/** The id of the material or game that an item is, or that a question comes from. */
export function itemGameId(item: BrowseItem): string | undefined {
  if (item.kind === 'question') return item.question.sourceGameId;
  return item.kind === 'game' ? item.id : undefined;
}

export const guessPreviewDescription =
  'Вспоминайте ваши истории, отвечайте про привычки и угадывайте выбор друг друга.';

export function guessPreviewInfo({ id, title, minutes, adult }: GuessCollection): ActivityInfo {
  return {
    ...activityInfo('question'),
    id: guessGameId(id),
    title,
    minutes: `${minutes} мин`,
    tier: adult ? 'spicy' : 'classic',
    practice: guessPreviewDescription,
  };
}
