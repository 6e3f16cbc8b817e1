import type { RecommendationTag } from '@/domain/catalogue/types';

/** What a person may exclude when they let the server make activities from what the pair has shared. */
export type AiOptionalSource = 'chat' | 'moments' | 'notes' | 'wishes';

export type AiSourceKind = AiOptionalSource | 'nuances' | 'mood' | 'answers';

/** Whether a person lets the server make activities from what the pair has shared, and from which parts of it. */
export type AiPreferences = {
  enabled: boolean;
  /** The `AI_CONSENT_VERSION` for which the consent was stored. Consent to an earlier version counts as none. */
  consentVersion: number;
  ownerId?: string;
  sources: Record<AiOptionalSource, boolean>;
};

export type AiSourceReference = {
  /** A prefix such as "note:" and the source's own id. */
  id: string;
  kind: AiSourceKind;
  /** A hash of the text and its length: another token means that the source has changed. */
  token: string;
};

/** A text of the pair from which the server may make activities. */
export type AiSourceSnippet = AiSourceReference & { text: string; at?: number };

/** A question or small activity that the server made for the pair. Of its fields, only `retired` ever changes. */
export type AiCard = {
  /** Begins with "ai-". In a session that is started from this card, the card has the same id. */
  id: string;
  title: string;
  prompt: string;
  kind: 'question' | 'activity';
  direction: RecommendationTag;
  /** A card with more than 1 isn't shown while one of the two feels low. */
  effort: number;
  adult: boolean;
  /** Made without personal content. */
  generic: boolean;
  /** The same for all cards made at once. */
  createdAt: number;
  /** A source has changed or was withdrawn: the card is not shown again. */
  retired: boolean;
  sources: AiSourceReference[];
};
