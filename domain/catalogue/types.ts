/**
 * The records of the catalogue: what the application asks, proposes and tells.
 * The data itself stands in `texts/`, one entry a line; `data.ts` expands it into these records.
 */

import type { DayStamp } from '@/domain/base/common';

/** The eight kinds of question; "flirt" and "sex" are for adults. */
export type QuestionCategoryId = 'habits' | 'us' | 'care' | 'plans' | 'values' | 'humor' | 'flirt' | 'sex';

/** A need of the pair. People choose one with their mood, and a collection names those that its activities meet. */
export type RecommendationTag = 'support' | 'warmth' | 'talk' | 'play' | 'novelty' | 'flirt';

export type RecommendationTags = { primary?: RecommendationTag; secondary?: RecommendationTag };

export type SelectionIntent =
  | 'rest'
  | 'presence'
  | 'help'
  | 'words'
  | 'hugs'
  | 'kisses'
  | 'massage'
  | 'listening'
  | 'problem-solving'
  | 'distraction'
  | 'humor'
  | 'novelty'
  | 'outdoors'
  | 'surprise'
  | 'flirt'
  | 'touch'
  | 'fantasies';

/**
 * What an activity asks of the pair. A collection takes over the profile of its category, and a material those of its
 * collections. Each may change single fields.
 */
export type SelectionProfile = {
  energy: 1 | 2 | 3;
  gentle: boolean;
  adventure: boolean;
  sexual: boolean;
  home: boolean;
  preparation: boolean;
  intents?: SelectionIntent[];
};

/** The eight pictures that come with the application. */
export type PhotoKey = 'restaurant' | 'cabin' | 'dinner' | 'city' | 'pottery' | 'nature' | 'book' | 'camera';

export type CatalogueSection =
  | { kind: 'category'; id: string }
  | { kind: 'games'; id: string; title: string; gameIds: string[] }
  | { kind: 'guess'; id: string; title: string; collectionIds: string[] };

export type CatalogueCategory = {
  id: string;
  title: string;
  /** A glyph of the icon font. */
  icon: string;
  adult: boolean;
  /** For materials whose collection names none. */
  defaultQuestionCategory: QuestionCategoryId;
  selectionProfile: SelectionProfile;
  /** Whether materials of this category may become the task of a day. */
  daily: boolean;
  /** Word stems. A game that the pair wrote itself belongs to this category if its text contains one of them. */
  authoredKeywords: string[];
  /** If such a game matches several categories, it belongs to the one with the highest number. */
  authoredPriority: number;
  /** The games of the pair that match no category belong here. */
  authoredDefault: boolean;
  presentation: 'rail' | 'circles' | 'square' | 'landscape';
};

export type RetiredCategory = CatalogueCategory & { collectionIds: string[] };

export type CollectionCover = {
  icon: string;
  pattern: 'together' | 'orbit' | 'tiles' | 'waves';
  /** An odd value mirrors the drawing. */
  variant?: number;
  art?: string;
  photo?: PhotoKey;
};

export type CatalogueCollection = {
  id: string;
  categoryId: string;
  title: string;
  shortTitle?: string;
  description: string;
  adult?: boolean;
  cover: CollectionCover;
  /** In the order in which the collection shows them. */
  materialIds: string[];
  selectionProfile: Partial<SelectionProfile>;
  questionCategory?: QuestionCategoryId;
  recommendationTags?: RecommendationTags;
  /** Stands beside the duration of a date, such as «Дома», «Поездка» or «Новое занятие». */
  formatLabel?: string;
  /** Its questions are about the present day: on another one they are asked anew. */
  aboutToday?: boolean;
};

export type CardAnswerFormat =
  'action' | 'photo' | 'voice' | 'photo-or-voice' | 'person' | 'ideas' | 'idea-reactions';

/** One step of an activity. A session keeps copies of its cards, so later changes don't reach it. */
export type MaterialCard = {
  id: string;
  prompt: string;
  /** Absent: free text, or one of `options`. */
  answerFormat?: CardAnswerFormat;
  /** The button of an action step, and the text that its answer shows. */
  actionLabel?: string;
  options?: string[];
  answerSuggestions?: string[];
  /** People may answer "Без фото" instead of sending a photo. */
  optionalMedia?: boolean;
  /** One partner proposes the text of an agreement, and both confirm it. */
  agreement?: boolean;
  photoCaption?: boolean;
  textAlternative?: boolean;
  drawing?: boolean;
  /** The ids of earlier cards: the one that asks both for ideas, and the one where both react to them. */
  ideaSourceId?: string;
  reactionSourceId?: string;
  /** Names at the time when the session began. */
  personLabels?: { me: string; partner: string };
};

export type ArticleStep = { title: string; action: string; explanation: string; image?: PhotoKey };

export type MaterialArticle = {
  cover: PhotoKey;
  intro: string;
  preparation: string[];
  steps: ArticleStep[];
};

export type MaterialFormat = 'text' | 'choice' | 'person' | 'photo' | 'voice' | 'scenario';

/**
 * One activity of the catalogue. Optional fields are absent when they don't apply. Ids are kept by sessions,
 * favourites and calendar entries on people's phones: they are never renumbered.
 */
export type CatalogueMaterial = {
  id: string;
  prompt: string;
  format: MaterialFormat;
  adult: boolean;
  /** One partner answers, and the other gets the answer as an ordinary message. */
  interaction?: 'one-way';
  title?: string;
  options?: string[];
  answerSuggestions?: string[];
  /** A photo needs a caption. */
  photoCaption?: boolean;
  /** Words are accepted in place of the photo or recording. */
  textAlternative?: boolean;
  /** The answer is a picture that the person draws, and no photo from the camera. */
  drawing?: boolean;
  saveAnswerAsWish?: boolean;
  respondentGender?: 'male' | 'female';
  questionCategory?: QuestionCategoryId;
  selectionProfile?: Partial<SelectionProfile>;
  /** Absent: the material is answered through one card made from it. */
  cards?: MaterialCard[];
  date?: boolean;
  minutes?: number;
  article?: MaterialArticle;
  previewDescription?: string;
  /** The organiser prepares something that the other must not see yet. */
  surprise?: boolean;
  agreement?: boolean;
  /** The answers to the first step stay hidden until a time that is chosen at the start. */
  delayedReveal?: boolean;
  /**
   * The first day that may have this as its task. Before that day, one partner's phone may still have an older version
   * without this material, and the two would get different tasks.
   */
  dailyFrom?: DayStamp;
  /** On materials that are no longer listed: where they belonged. */
  retiredCollectionIds?: string[];
};

export type GuessSituation = { id: string; prompt: string; options: string[]; discussion: string };

export type GuessCollection = {
  id: string;
  title: string;
  minutes: number;
  adult: boolean;
  cover: { icon?: string; pattern: string };
  situations: GuessSituation[];
};

export type CatalogueData = {
  sections?: CatalogueSection[];
  categories: CatalogueCategory[];
  collections: CatalogueCollection[];
  materials: CatalogueMaterial[];
  guessCollections?: GuessCollection[];
  retiredCategories?: RetiredCategory[];
  retiredCollections?: CatalogueCollection[];
  retiredMaterials?: CatalogueMaterial[];
};

/** A material as `CatalogueIndex` returns it, with its place in the catalogue. */
export type IndexedMaterial = CatalogueMaterial & {
  title: string;
  collectionIds: string[];
  collectionId: string;
  categoryId: string;
};

export type MaterialOverride = {
  id: string;
  /** The collection that a new material is added to. Ignored for a material that exists. */
  collection_id?: string;
  material: Partial<CatalogueMaterial>;
  /** Still found by its id, but not listed. */
  hidden?: boolean;
};

export type CollectionOverride = { id: string; recommendationTags?: RecommendationTags };

/** Changes to the catalogue that the server sends with an account snapshot. */
export type CatalogueUpdate = {
  version: number;
  tag?: string;
  materials: MaterialOverride[];
  collections?: CollectionOverride[];
};
