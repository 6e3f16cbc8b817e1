/*
 * Holds the topics and the tables that assign activities to them. `browseTopics.ts` tests the
 * patterns against the text of questions, catalogue materials and games that the pair has written,
 * and looks up tasks and the remaining games by id. `desires` appears in no pattern or table,
 * because items get it for being adult and not for their words.
 */
import type { QuestionCategoryId } from '@/domain/catalogue/types';
import type { IconName } from '@/ui/icons/Icon';

/** The topics by which people find activities of all collections, and the rules that say what belongs to a topic. */

export type TopicId =
  'us' | 'habits' | 'leisure' | 'travel' | 'together' | 'plans' | 'boundaries' | 'desires';

export type BrowseTopic = { id: TopicId; title: string; description: string; icon: IconName };

/**
 * `activityTopic` searches this list by id, so a topic without an entry here would list no items,
 * even if patterns or tables assign it.
 */
export const activityTopics: readonly BrowseTopic[] = [
  { id: 'us', title: 'Про нас', description: 'Ваша история, чувства, привычки.', icon: 'heart' },
  { id: 'habits', title: 'Вкусы и привычки', description: 'Еда, удовольствия, странности.', icon: 'coffee' },
  { id: 'leisure', title: 'Увлечения и отдых', description: 'Музыка, кино, игры.', icon: 'headphones' },
  {
    id: 'travel',
    title: 'Путешествия и приключения',
    description: 'Поездки, места, спонтанные затеи.',
    icon: 'compass',
  },
  { id: 'together', title: 'Жизнь вместе', description: 'Дом, деньги, семья.', icon: 'home' },
  { id: 'plans', title: 'Мечты и планы', description: 'Личное и совместное будущее.', icon: 'sunrise' },
  {
    id: 'boundaries',
    title: 'Взгляды и границы',
    description: 'Ценности и личное пространство.',
    icon: 'shield',
  },
  { id: 'desires', title: 'Секс и желания · 18+', description: 'Предпочтения и фантазии.', icon: 'zap' },
];

/** A text belongs to each topic whose word stems it contains. `textActivityTopics` returns the topics in this order. */
export const topicPatterns: readonly (readonly [TopicId, RegExp])[] = [
  ['habits', /завтрак|ужин|десерт|блюд|вкус|привыч|удовольств|странност|кофе|чай|готовить/i],
  [
    'leisure',
    /музык|саундтрек|кино|фильм|игр|увлечен|выходн|отдых|хобби|свободн.{0,99}вечер|вечер.{0,99}свободн|идеальн.{0,99}день/i,
  ],
  ['travel', /путешеств|поездк|отправи|новые места|город|чемодан|приключен|маршрут|спонтан|без подготовки/i],
  [
    'together',
    /быт|дом|семь|деньг|бюджет|общее дело|дело.{0,99}раздел|обязан|реб[её]н|убор|готовить|честнее/i,
  ],
  ['plans', /мечт|будущ|желани|план|двадцать лет|попробовать.{0,99}вместе|вместе.{0,99}впервые|цель/i],
  [
    'boundaries',
    /границ|ценност|свобод|пространств|наедине|одному|одной|только на себя|сдержива|изменил.{0,99}мнени|сказать прямо/i,
  ],
  ['us', /наш|нами|со мной|отношен|чувств|забот|вниман|традиц|команд|слуш|реакц|близост/i],
];

/**
 * Adds to what the text of a question yields and never replaces it. For a category without an
 * entry, the text alone decides.
 */
export const categoryTopics: Partial<Record<QuestionCategoryId, TopicId>> = {
  habits: 'habits',
  plans: 'plans',
  values: 'boundaries',
  care: 'us',
  humor: 'us',
  us: 'us',
};

/**
 * The keys are plain strings, so the compiler doesn't notice a task that is missing here. Unless
 * it is adult, such a task appears under no topic.
 */
export const taskTopics: Record<string, TopicId[]> = {
  notice: ['us', 'together'],
  want: ['plans', 'together'],
  evening: ['habits', 'leisure', 'together'],
  repeat: ['us', 'leisure', 'travel'],
};

/**
 * Consulted last: an entry has no effect for a game with a catalogue material or one that the pair
 * has written, nor for the items of the section "games", which get no topics.
 */
export const gameTopics: Record<string, TopicId[]> = {
  quiz: ['us', 'habits', 'leisure'],
  match: ['habits', 'leisure', 'together', 'plans'],
  story: ['travel', 'leisure'],
  guide: ['us', 'together', 'boundaries'],
  compatibility: ['together', 'plans', 'boundaries'],
  alive: ['us', 'leisure', 'travel'],
  'author-morva': ['us', 'plans', 'boundaries'],
};
