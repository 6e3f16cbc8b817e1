import {
  catalogueCategory,
  catalogueCollection,
  catalogueMaterial,
  materialAdult,
  materialSelectionProfile,
} from '@/domain/catalogue/liveCatalogue';
import type { IndexedMaterial } from '@/domain/catalogue/types';
import type { CustomGame } from '@/domain/records/games';
import { type ActivityInfo, builtInGames } from './builtInGames';
import { activityDuration, authoredIsAdult } from './catalogueDisplay';

/** By id, the titles of games that no list offers. They aren't in `builtInGames`, but can be opened by their id. */
const authoredGameTitles = new Map([['author-morva', 'Между строк']]);

export function catalogueInfo(material: IndexedMaterial): ActivityInfo {
  const collection = catalogueCollection(material.collectionId);
  return {
    id: material.id,
    title: material.title,
    subtitle: collection?.title ?? '',
    minutes: activityDuration(material.minutes || 2),
    tier: materialAdult(material) ? 'spicy' : 'classic',
    icon: catalogueCategory(material.categoryId)?.icon ?? '',
    purpose: collection?.description ?? '',
    practice: material.prompt,
    after: 'Вернитесь к тому, что зацепило в ответе партнёра, и спросите подробнее.',
    source: materialSelectionProfile(material).adventure ? 'novelty' : 'connection',
  };
}

/**
 * What the screens say about an activity. If its id is neither in the catalogue nor in `builtInGames` nor in
 * `authoredGameTitles`, it is a game that the pair wrote itself.
 */
export function activityInfo(id: string): ActivityInfo {
  return (
    knownActivity(id) ?? {
      ...activityInfo('question'),
      id,
      title: authoredGameTitles.get(id) ?? 'Ваша авторская игра',
      subtitle: 'Новый взгляд на человека рядом',
      minutes: '5 мин',
    }
  );
}

function knownActivity(id: string): ActivityInfo | undefined {
  const material = catalogueMaterial(id);
  return material ? catalogueInfo(material) : builtInGames.find((game) => game.id === id);
}

/** How a game that a pair wrote itself is introduced, by its kind. The rest comes from the built-in game `base`. */
const writtenKinds = {
  choices: {
    base: 'match',
    style: 'Выбор без подсказки',
    practice:
      'Каждый выбирает свой вариант. Первый ответ скрыт, пока второй человек не ответит. Затем сравните и расскажите, почему выбрали именно это.',
  },
  challenges: {
    base: 'alive',
    style: 'Действуйте по очереди',
    practice:
      'Прочитайте задание вдвоём. Если обоим хочется — попробуйте. Если нет, пропустите карточку и двигайтесь дальше.',
  },
  questions: { base: 'question', style: 'Разговор по карточкам', practice: undefined },
};

export function creatorActivityInfo(game: CustomGame): ActivityInfo {
  const kind = game.kind === 'choices' || game.kind === 'challenges' ? game.kind : 'questions';
  const { base, style, practice } = writtenKinds[kind];
  const info = activityInfo(base);
  return {
    ...info,
    id: game.id,
    title: game.title,
    minutes: `${Math.max(2, game.questions.length)} мин`,
    tier: !authoredIsAdult(game) ? 'classic' : game.tier === 'extreme' ? 'extreme' : 'spicy',
    subtitle: `${game.author} · ${style}`,
    practice: practice ?? info.practice,
    // `info` has the line of a built-in game here. Screens would show it in place of the pair's own description.
    previewDescription: undefined,
  };
}

/** Whether a game that a pair wrote itself is played card by card, and not as a single question. */
export function customIsScenario({ catalogKind, kind, questions }: CustomGame): boolean {
  return (
    catalogKind === 'scenario' ||
    kind === 'challenges' ||
    (catalogKind !== 'question' && questions.length > 1)
  );
}
