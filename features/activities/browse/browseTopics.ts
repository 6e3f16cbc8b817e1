/*
 * Sorts the cards of the activity browser into topics. `topicItems` goes through the pair's items,
 * drops adult ones where they are turned off, and keeps those for which `itemActivityTopics` names
 * the topic. That function takes the topics from an item's text where it has one to go by, and
 * otherwise from fixed tables.
 */
import { catalogueMaterial } from '@/domain/catalogue/liveCatalogue';
import { adultActivityAllowed } from '@/domain/pair/adultContent';
import type { CustomGame } from '@/domain/records/games';
import type { PairState } from '@/domain/records/pairState';
import { isAdultBrowseItem } from './browseAccess';
import { activityItems, type BrowseItem } from './browseItems';
import {
  activityTopics,
  type BrowseTopic,
  categoryTopics,
  gameTopics,
  type TopicId,
  taskTopics,
  topicPatterns,
} from './topics';

export const activityTopic = (id?: string): BrowseTopic | undefined =>
  activityTopics.find((topic) => topic.id === id);

/** The topics of a text. One that fits no topic belongs to `us`, «Про нас». */
export function textActivityTopics(text: string): TopicId[] {
  // The patterns have no `g` flag. With one, `test` would remember its position between calls and
  // miss matches.
  const found = topicPatterns.filter(([, pattern]) => pattern.test(text)).map(([topic]) => topic);
  return found.length > 0 ? found : ['us'];
}

const topicsOfTexts = (...texts: string[]) => textActivityTopics(texts.join(' '));

/** @param written the game that the pair has written itself, if the item stands for one */
export function itemActivityTopics(item: BrowseItem, adult: boolean, written?: CustomGame): TopicId[] {
  if (item.kind === 'date' || (item.kind === 'game' && item.section === 'games')) return [];
  // This comes before any text is read, so an adult item is listed under `desires` alone, whatever
  // words it contains.
  if (adult) return ['desires'];
  if (item.kind === 'task') return taskTopics[item.id] ?? [];
  if (item.kind === 'question') {
    const { prompt, options = [], category } = item.question;
    const topics = topicsOfTexts(prompt, ...options);
    const own = categoryTopics[category];
    // The category's topic goes last and isn't doubled. A question of category `plans` whose text
    // fits nothing gets `us`, then `plans`.
    return own && !topics.includes(own) ? [...topics, own] : topics;
  }
  // Only games outside the section "games" get this far. The catalogue's text goes before the
  // pair's own, and `gameTopics` serves games that have neither.
  const material = catalogueMaterial(item.id);
  if (material) return topicsOfTexts(material.title, material.prompt, ...(material.options ?? []));
  if (written) return topicsOfTexts(written.title, written.description ?? '', ...written.questions);
  return gameTopics[item.id] ?? [];
}

/** @param keepBlocked lists the adult items also for somebody who has turned them off */
export function topicItems(state: PairState, topicId: string, keepBlocked = false): BrowseItem[] {
  const topic = activityTopic(topicId);
  if (!topic) return [];
  const hidesAdult = !keepBlocked && !adultActivityAllowed(state);
  return activityItems(state).filter((item) => {
    const adult = isAdultBrowseItem(item, state);
    if (adult && hidesAdult) return false;
    const written = item.kind === 'game' ? state.customGames.find(({ id }) => id === item.id) : undefined;
    return itemActivityTopics(item, adult, written).includes(topic.id);
  });
}
