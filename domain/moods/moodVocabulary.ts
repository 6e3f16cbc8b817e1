import type { RecommendationTag, SelectionIntent } from '@/domain/catalogue/types';
import type { MoodValue } from '@/domain/records/moods';

/** What a person can need in a mood, and what a collection of activities can offer. */
export const recommendationTags: readonly RecommendationTag[] = [
  'support',
  'warmth',
  'talk',
  'play',
  'novelty',
  'flirt',
];

export const isRecommendationTag = (value: unknown): value is RecommendationTag =>
  (recommendationTags as readonly unknown[]).includes(value);

/** One way to feel, and what it allows the pair to do. */
export type MoodRule = {
  /** The name under which the mood is stored. It never changes, unlike the `label`, which people see. */
  value: MoodValue;
  label: string;
  emoji: string;
  /** The limits for activities while a person feels so. */
  maxEnergy: 1 | 2 | 3;
  homeOnly: boolean;
  gentle: boolean;
  /** What suits the mood when no need was chosen. */
  prefer: SelectionIntent[];
  /** In the order in which they are offered. */
  needs: MoodNeed[];
};

/** A wish that a person can add to their mood, such as «Поддержки». */
export type MoodNeed = {
  /** Unique within its mood. */
  id: string;
  title: string;
  /** A glyph of the icon font, for needs without a drawing of their own. */
  icon: string;
  intents: SelectionIntent[];
  /** A text that the partner may send in answer. */
  reply: string;
  responseKind?: string;
  /** The person wants to be left alone. */
  mode?: 'space';
  /** These replace the limits of the mood. */
  maxEnergy?: 1 | 2 | 3;
  homeOnly?: boolean;
  gentle?: boolean;
  /** Older messages name the need by one of these titles. */
  previousTitles?: string[];
};

const currentNeeds: MoodNeed[] = [
  {
    id: 'support',
    title: 'Поддержки',
    icon: 'heart',
    intents: ['listening', 'help', 'presence'],
    responseKind: 'listening',
    reply: 'Я рядом. Хочешь выговориться или нужна помощь с чем-то конкретным?',
  },
  {
    id: 'warmth',
    title: 'Нежности',
    icon: 'heart',
    intents: ['hugs', 'kisses', 'words', 'touch'],
    responseKind: 'hugs',
    reply: 'Хочу добавить тебе нежности. Как тебе сейчас будет приятно?',
  },
  {
    id: 'talk',
    title: 'Поговорить',
    icon: 'message-square',
    intents: ['listening', 'words', 'problem-solving'],
    responseKind: 'listening',
    reply: 'Я хочу тебя послушать. О чём тебе хочется поговорить?',
  },
  {
    id: 'play',
    title: 'Подурачиться',
    icon: 'smile',
    intents: ['humor', 'distraction'],
    responseKind: 'humor',
    reply: 'Давай придумаем что-нибудь смешное вместе.',
  },
  {
    id: 'novelty',
    title: 'Впечатлений',
    icon: 'star',
    intents: ['novelty', 'outdoors', 'surprise'],
    responseKind: 'outing',
    reply: 'Давай попробуем что-нибудь новое. Что тебе сейчас по силам?',
  },
  {
    id: 'flirt',
    title: 'Флирта',
    icon: 'biting-lip',
    intents: ['flirt'],
    responseKind: 'flirt',
    reply: 'Хочу немного с тобой пофлиртовать. Ты как?',
  },
  {
    id: 'space',
    title: 'Хочу побыть в одиночестве',
    icon: 'moon',
    intents: [],
    mode: 'space',
    responseKind: 'space',
    reply: 'Дам тебе время для себя. Я рядом, когда захочешь общения.',
  },
];

/** The moods that people can choose, in the order in which screens show them. */
export const moodRules: readonly MoodRule[] = [
  {
    value: 'Норм',
    label: 'В порядке',
    emoji: '🙂',
    maxEnergy: 3,
    homeOnly: false,
    gentle: false,
    prefer: [],
    needs: currentNeeds,
  },
  {
    value: 'На подъёме',
    label: 'На подъёме',
    emoji: '🤩',
    maxEnergy: 3,
    homeOnly: false,
    gentle: false,
    prefer: [],
    needs: currentNeeds,
  },
  {
    value: 'На нуле',
    label: 'Без сил',
    emoji: '🪫',
    maxEnergy: 1,
    homeOnly: true,
    gentle: false,
    prefer: [],
    needs: currentNeeds,
  },
  {
    value: 'Грустно',
    label: 'Грустно',
    emoji: '😔',
    maxEnergy: 1,
    homeOnly: true,
    gentle: true,
    prefer: [],
    needs: currentNeeds,
  },
  {
    value: 'Тревожно',
    label: 'Тревожно',
    emoji: '😟',
    maxEnergy: 1,
    homeOnly: true,
    gentle: true,
    prefer: [],
    needs: currentNeeds,
  },
  {
    value: 'Всё бесит',
    label: 'Всё бесит',
    emoji: '😤',
    maxEnergy: 1,
    homeOnly: true,
    gentle: true,
    prefer: [],
    needs: currentNeeds,
  },
];

export const moodNeeds: ReadonlyMap<string, readonly MoodNeed[]> = new Map(
  moodRules.map((rule) => [rule.value, rule.needs]),
);
