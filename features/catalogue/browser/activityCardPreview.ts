import { questionCategory } from '@/domain/activities/questionCategories';
import { oneWayInitiativeHint } from '@/domain/activities/questionSteps';
import { serverNow } from '@/domain/base/clocks';
import {
  catalogueCollection,
  catalogueMaterial,
  guessCollectionOf,
  materialCards,
} from '@/domain/catalogue/liveCatalogue';
import type { CatalogueCollection, IndexedMaterial } from '@/domain/catalogue/types';
import { memberName, otherPerson } from '@/domain/pair/persons';
import type { PairState } from '@/domain/records/pairState';
import { needsAdultConsent } from '@/features/activities/browse/browseAccess';
import type { BrowseGame, BrowseItem } from '@/features/activities/browse/browseItems';
import { activityPreviewCopy } from '@/features/activities/deck/activityPreviewCopy';
import { dailyActivitySession } from '@/features/activities/questions/dailyActivitySession';
import { gameRules, guessRules } from '@/features/games/texts/gameRules';
import type { CardPreview } from '@/ui/activity/cardNavigation';
import { CLOSED_CARD_TITLE, dailyTask, dateIdea } from './itemTexts';

const RULES = 'Правила игры';

const ofKind = (kind: string) => ({ category: kind, kindLabel: kind });
const detail = (minutes: number | undefined, more: string | false | undefined) =>
  [minutes && `${minutes} мин`, more].filter(Boolean).join(' · ');

export function activityCardPreview(
  state: PairState,
  item: BrowseItem | undefined,
  collectionId?: string,
  now: number = serverNow(),
): CardPreview | undefined {
  if (!item) return undefined;
  if (needsAdultConsent(state, item)) {
    return { title: CLOSED_CARD_TITLE, category: '18+', description: 'Показ 18+ выключен в профиле.' };
  }
  switch (item.kind) {
    case 'question': {
      const { question } = item;
      const { prompt, interaction, category } = question;
      return {
        title: prompt,
        description: interaction === 'one-way' ? oneWayInitiativeHint(state, question) : undefined,
        category: questionCategory(category)?.title,
      };
    }
    case 'task': {
      const task = dailyTask(item.id);
      return task && { title: task.prompt, ...ofKind('Задание') };
    }
    case 'date': {
      const idea = dateIdea(item.id);
      return (
        idea && {
          title: idea.title,
          description: activityPreviewCopy(idea.description),
          ...ofKind('Свидание'),
        }
      );
    }
    case 'game':
      return gamePreview(state, item, collectionId, now);
  }
}

function gamePreview(
  state: PairState,
  item: BrowseGame,
  collectionId: string | undefined,
  now: number,
): CardPreview {
  const { id, info, section } = item;
  const guess = guessCollectionOf(id);
  if (guess) {
    const partner = memberName(state, otherPerson(state.activePerson));
    return {
      title: RULES,
      description: guessRules(partner),
      category: 'Кто из нас',
      categoryDetail: detail(guess.minutes, guess.adult && '18+'),
    };
  }
  const rules = gameRules(id);
  if (rules) return { title: RULES, description: rules, kindLabel: 'Игра' };

  const material = catalogueMaterial(id);
  if (!material) {
    return {
      title: info.title,
      description: activityPreviewCopy(info.previewDescription ?? info.practice),
      ...ofKind(section === 'games' ? 'Игра' : 'Сценарий'),
    };
  }
  const collection = catalogueCollection(collectionId) ?? catalogueCollection(material.collectionId);
  if (material.date) return datePreview(material, collection);

  const session = dailyActivitySession(
    state,
    ({ gameId, rewardGameId }) => gameId === id || rewardGameId === id,
    now,
  );
  const step = session?.cards[session.index];
  const isScenario = material.format === 'scenario';
  const summary = isScenario && !step ? info.practice : undefined;
  return {
    title: step?.prompt ?? (isScenario ? material.title : material.prompt),
    description:
      (session ?? material).interaction === 'one-way'
        ? oneWayInitiativeHint(state, step ?? materialCards(material)[0])
        : summary,
    category: collection?.title,
    kindLabel: isScenario ? 'Сценарий' : undefined,
    progress: isScenario && session ? `${session.index + 1} / ${session.cards.length}` : undefined,
  };
}

function datePreview(material: IndexedMaterial, collection: CatalogueCollection | undefined): CardPreview {
  const { title, previewDescription, article, prompt, minutes } = material;
  return {
    title,
    description: activityPreviewCopy(previewDescription ?? article?.intro ?? prompt),
    category: collection?.title,
    kindLabel: 'Свидание',
    categoryDetail: detail(minutes, collection?.formatLabel),
  };
}
