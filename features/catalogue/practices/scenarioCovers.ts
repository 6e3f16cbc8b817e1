import type { ImageSourcePropType } from 'react-native';
import { practiceTitles } from '@/features/catalogue/texts/practiceCovers';

type Topic = { id: keyof typeof practiceTitles; image: ImageSourcePropType; adult?: boolean };

const topics: Topic[] = [
  { id: 'quarrel', image: require('@/assets/scenarios/quarrel.jpg') },
  { id: 'distance', image: require('@/assets/scenarios/distance.jpg') },
  { id: 'unheard', image: require('@/assets/scenarios/unheard.jpg') },
  { id: 'hurt', image: require('@/assets/scenarios/hurt.jpg') },
  { id: 'trust', image: require('@/assets/scenarios/trust.jpg') },
  { id: 'load', image: require('@/assets/scenarios/load.jpg') },
  { id: 'intimacy', image: require('@/assets/scenarios/intimacy.jpg'), adult: true },
];

export const scenarioCoverTopics = topics.map((topic) => ({ ...topic, ...practiceTitles[topic.id] }));

const modes = { pair: 'Для двоих', solo: 'Только я' };

/** The practices that have been recorded so far, by the id of their card. */
const practices: Readonly<Record<string, string>> = { 'quarrel-solo': 'calm-after-conflict' };

const cards = (['pair', 'solo'] as const).flatMap((mode) =>
  scenarioCoverTopics.map(({ image, adult, ...topic }) => {
    const id = `${topic.id}-${mode}`;
    return { id, title: topic[mode], mode: modes[mode], image, adult, practice: practices[id] };
  }),
);
const playable = cards.findIndex(({ practice }) => practice);

/** All topics for two, then all topics for one person. The first one with a recorded practice is put in front. */
export const scenarioCoverCards = cards.flatMap(
  (_, place) => cards[place === 0 ? playable : place === playable ? 0 : place] ?? [],
);
