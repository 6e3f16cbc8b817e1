import { builtInGameTexts } from './texts/builtInGames';

export type ActivityTier = 'classic' | 'spicy' | 'extreme';

/** How screens introduce an activity, whether it comes from the catalogue, is built in, or is the pair's own. */
export type ActivityInfo = {
  id: string;
  title: string;
  /** One sentence for lists of games; only built-in games have it. */
  previewDescription?: string;
  subtitle: string;
  /** As shown, such as "5 мин". */
  minutes: string;
  tier: ActivityTier;
  /** The name of an icon, such as "zap", which has to go through `iconName` before it is drawn. */
  icon: string;
  purpose: string;
  practice: string;
  /** A question to go on talking with; may be empty. */
  after: string;
  /** What the activity mainly brings the two: something new, or closeness. */
  source: 'novelty' | 'connection';
};

export const tiers: ReadonlyArray<{ id: ActivityTier; title: string; icon: string; hint: string }> = [
  { id: 'classic', title: 'Классика', icon: 'heart', hint: 'Любопытство, смех и новый ракурс' },
  { id: 'spicy', title: 'Пикантный', icon: 'sun', hint: 'Флирт и желания. Чуть больше огня. 18+' },
  {
    id: 'extreme',
    title: 'Экстремальный',
    icon: 'zap',
    hint: 'Выйти из привычного — в комфортных границах. 18+',
  },
];

export type BuiltInGameId = keyof typeof builtInGameTexts;
type GameFacts = Omit<ActivityInfo, 'id' | keyof (typeof builtInGameTexts)['question']>;

const facts: Record<BuiltInGameId, GameFacts> = {
  alias: {
    title: 'С полуслова',
    subtitle: 'Поймите друг друга с полуслова',
    minutes: '6 мин',
    tier: 'classic',
    icon: 'message-circle',
    source: 'novelty',
  },
  'tic-tac-toe': {
    title: 'Крестики-нолики',
    subtitle: 'Поле 3 на 3',
    minutes: '3 мин',
    tier: 'classic',
    icon: 'grid',
    source: 'novelty',
  },
  'truth-or-dare': {
    title: 'Правда или действие 18+',
    subtitle: 'Выберите карточку в свой ход',
    minutes: '10 мин',
    tier: 'spicy',
    icon: 'zap',
    source: 'connection',
  },
  question: {
    title: 'Спроси меня',
    subtitle: 'Один вопрос. Два новых открытия.',
    minutes: '3 мин',
    tier: 'classic',
    icon: 'message-circle',
    source: 'connection',
  },
  quiz: {
    title: 'Знаю тебя?',
    subtitle: 'Маленькие детали, большие открытия',
    minutes: '5 мин',
    tier: 'classic',
    icon: 'help-circle',
    source: 'connection',
  },
  match: {
    title: 'На одной волне',
    subtitle: 'Найдите ваши неожиданные совпадения',
    minutes: '3 мин',
    tier: 'classic',
    icon: 'copy',
    source: 'connection',
  },
  draw: {
    title: 'Любовь — это…',
    subtitle: 'Когда вместо слов — ваш рисунок',
    minutes: '5 мин',
    tier: 'classic',
    icon: 'edit-3',
    source: 'novelty',
  },
  story: {
    title: 'Сбежим вдвоём',
    subtitle: 'История, в которой вы решаете всё',
    minutes: '7 мин',
    tier: 'classic',
    icon: 'compass',
    source: 'novelty',
  },
  guide: {
    title: 'Слышать друг друга',
    subtitle: 'Разговор с опорой и без спешки',
    minutes: '10 мин',
    tier: 'classic',
    icon: 'headphones',
    source: 'connection',
  },
  compatibility: {
    title: 'А если вместе?',
    subtitle: 'Для новых пар. Без оценок и процентов.',
    minutes: '4 мин',
    tier: 'classic',
    icon: 'users',
    source: 'connection',
  },
  alive: {
    title: 'Чувствовать себя живым',
    subtitle: 'Музыка, движение и новый план на двоих',
    minutes: '5 мин',
    tier: 'classic',
    icon: 'activity',
    source: 'novelty',
  },
  intimate: {
    title: 'Можно ближе',
    subtitle: 'О том, чего хочется. И где стоп.',
    minutes: '7 мин',
    tier: 'spicy',
    icon: 'heart',
    source: 'connection',
  },
  flirt: {
    title: 'Искрит',
    subtitle: 'Тот самый взгляд. И чуть смелее слова.',
    minutes: '5 мин',
    tier: 'spicy',
    icon: 'sun',
    source: 'connection',
  },
  dare: {
    title: 'Смелее обычного',
    subtitle: 'Маленький вызов вашим привычкам',
    minutes: '8 мин',
    tier: 'extreme',
    icon: 'zap',
    source: 'novelty',
  },
  'wish-cards-dark-1': {
    title: 'Искушение',
    subtitle: '104 вопроса, 52 испытания и два джокера',
    minutes: '20–60 мин',
    tier: 'extreme',
    icon: 'layers',
    source: 'connection',
  },
  'wish-cards-dark-2': {
    title: 'Табу',
    subtitle: 'Колода сценариев с иллюстрациями',
    minutes: '20–60 мин',
    tier: 'extreme',
    icon: 'moon',
    source: 'connection',
  },
};

/** All built-in games, including those that no list shows. */
export const builtInGames: readonly ActivityInfo[] = (Object.keys(facts) as BuiltInGameId[]).map((id) => ({
  id,
  ...facts[id],
  ...builtInGameTexts[id],
}));

const unlisted = ['truth-or-dare', 'wish-cards-dark-2'];

/** The built-in games that lists show. Those in `unlisted` are only looked up by their id, in `builtInGames`. */
export const activityCatalog: readonly ActivityInfo[] = builtInGames.filter(
  ({ id }) => !unlisted.includes(id),
);
