import type { SectionChange } from '@/domain/base/sectionChange';
import type { AccountProfile, AccountSnapshot, Invitation } from '@/domain/records/account';
import type { AiSourceReference } from '@/domain/records/ai';
import type { ChatScope } from '@/domain/records/dialogue';
import type { PairState } from '@/domain/records/pairState';
import type { StoreAction } from '@/store/actions';

/** What the device knows already, so that the server sends only the rest. */
export type PairRequest = {
  pairId: string;
  chatScope: ChatScope;
  /** Messages that the device holds: the server says which of them are gone. */
  chatHistoryIds: string[];
  /** Games whose details are wanted now. */
  gameSessionIds: string[];
  sectionTags: Record<string, string>;
  knownMediaTag?: string;
  /** The device understands `sectionChanges` and `moreMediaUrls` in a reply. */
  changeSupport?: boolean;
};

/** A snapshot that may leave out what the device has. */
export type PairReply = AccountSnapshot & {
  /** The fields of the state that have changed, in place of `state`. */
  sections?: Partial<PairState>;
  /** Beside `sections`: long fields of which only what has changed is sent. */
  sectionChanges?: Record<string, SectionChange>;
  /** In place of `mediaUrls`: the addresses for what this reply brings. */
  moreMediaUrls?: Record<string, string>;
};

/** Who has sent an invitation, and what the invited person would leave behind if they accepted it. */
export type Inviter = {
  nickname: string | null;
  /** "talk": what the invited person said and answered while alone. "history": all that they had with a partner. */
  staysBehind?: 'talk' | 'history';
  /** The two were a pair before, and go on from there. */
  isReunion?: boolean;
};

export type AccountAction = 'leave' | 'delete';

/** What an account action would do, for the person to read before they agree. */
export type AccountActionPlan = {
  pairId?: string | null;
  /** Sent with the action, which is refused if somebody has joined or left the pair since this plan was made. */
  revision: number | string;
  canLeave: boolean;
  deletesShared: boolean;
  /** What the pair has belongs to both partners. Otherwise all of it belongs to one of them. */
  hasShared: boolean;
  hasPartner: boolean;
  /** Neither of the two has said or done anything since they first met. */
  isNew?: boolean;
  /**
   * The pair is still this person's own, so it is the partner who is taken out of it. False if it is the partner's own,
   * and absent if it belongs to both.
   */
  isHost?: boolean;
  /** After "leave" the person stays in this pair. */
  staysHere?: boolean;
};

export type DiagnosticEvent = {
  code: string;
  platform: string;
  fatal: boolean;
  release: string;
  at: number;
};

export type AiExplanation = {
  createdAt: number;
  ruleVersion: number | string;
  cards: {
    id: string;
    title: string;
    prompt: string;
    generic: boolean;
    sources: (AiSourceReference & { text: string })[];
  }[];
};

type Nothing = Record<string, never>;

/**
 * What can be asked of the server's function: what each operation is sent, and what its callers rely on in
 * return. A refused operation fails with an upper-case code.
 */
export type CloudOperations = {
  /** If the request says what the device already has of the pair, the reply holds only what has changed. */
  bootstrap: { sent: Partial<PairRequest> & { knownTag?: string }; reply: PairReply };
  profile: {
    sent: Partial<Omit<AccountProfile, 'id' | 'pair_scope_version'>>;
    reply: AccountSnapshot;
  };

  state: { sent: PairRequest & { knownTag?: string }; reply: PairReply };
  /** Applied once for each operation id, however often it is sent. */
  action: {
    sent: { operationId: string; action: StoreAction } & Partial<PairRequest>;
    reply: PairReply;
  };
  /** Phones of earlier versions send by it what was said in a pair in which the person isn't any more. */
  past_action: { sent: { operationId: string; action: StoreAction; pairId: string }; reply: object };
  media: { sent: { base64: string; mimeType: string }; reply: { uri: string } };
  /** The file itself goes to `address` by PUT, with these headers. */
  media_upload: {
    sent: { mimeType: string; size: number };
    reply: { uri: string; address: string; headers: Record<string, string> };
  };

  invite_create: { sent: Nothing; reply: Invitation & { snapshot?: AccountSnapshot } };
  invite_preview: { sent: { code: string }; reply: Inviter };
  invite_accept: { sent: { code: string }; reply: AccountSnapshot };

  account_action_preview: { sent: Nothing; reply: AccountActionPlan };
  account_action: {
    sent: Pick<AccountActionPlan, 'pairId' | 'revision'> & {
      action: AccountAction;
      word: string;
      requestId: string;
    };
    reply: object;
  };

  push_token: {
    sent: { token: string; metricsPlatform: string; previousToken?: string };
    reply: object;
  };
  push_remove: { sent: { token: string }; reply: object };
  push_open: { sent: { deliveryId: string }; reply: object };

  diagnostics: { sent: { events: DiagnosticEvent[] }; reply: object };
  feedback: {
    sent: { materialTitle: string; text: string; screen?: string; materialId?: string };
    reply: { ok?: boolean };
  };

  ai_status: { sent: Nothing; reply: { configured: boolean; explanations: boolean } };
  /** `known`: when the newest AI cards that this device has were made. */
  ai_generate: { sent: { requestId: string; known?: number }; reply: { snapshot: AccountSnapshot } };
  ai_explain: { sent: { createdAt: number }; reply: AiExplanation };
};

export type CloudOperation = keyof CloudOperations;

/** Why an operation is refused. Phones act on some of these, and have a text for others. */
export type RefusalCode =
  | 'ACCOUNT_CHANGED'
  | 'ACCOUNT_GONE'
  | 'ACCOUNT_PLAN_CHANGED'
  | 'AI_BUSY'
  | 'AI_CONSENT_REQUIRED'
  | 'AI_CONTEXT_CHANGED'
  | 'AI_DAILY_LIMIT'
  | 'AI_INVALID_RESULT'
  | 'AI_MORE_CONTEXT'
  | 'AI_NOT_CONFIGURED'
  | 'AI_PROVIDER_UNAVAILABLE'
  | 'AI_SPACE_REQUESTED'
  | 'ALREADY_IN_PAIR'
  | 'DIALOGUE_FULL'
  | 'INVALID_MEDIA'
  | 'INVALID_OPERATION'
  | 'INVALID_REQUEST'
  | 'INVITATION_UNAVAILABLE'
  | 'INVITATION_UNAVAILABLE_UNKNOWN'
  | 'MEDIA_UNAVAILABLE'
  | 'PAIR_ALREADY_CONNECTED'
  | 'PAIR_CHANGED'
  | 'PAIR_FULL'
  | 'PROFILE_REQUIRED'
  | 'STALE_ACTION'
  | 'TELEGRAM_ALREADY_LINKED'
  | 'TELEGRAM_EXPIRED'
  | 'TELEGRAM_INVALID'
  | 'TELEGRAM_NOT_LINKED'
  | 'TELEGRAM_ONLY_LOGIN'
  | 'TELEGRAM_OTHER_LINKED'
  | 'TELEGRAM_UNAVAILABLE'
  | 'TOO_LARGE'
  | 'TOO_MANY_ATTEMPTS'
  | 'TOO_MANY_UPLOADS'
  | 'UNAUTHORIZED';

/**
 * Sends an operation to the server's function. There is no other way to call it.
 *
 * @param ownerId the user for whom the caller works. If somebody else is signed in by now, nothing is sent
 */
export type CloudCall = <Name extends CloudOperation>(
  operation: Name,
  params?: CloudOperations[Name]['sent'],
  ownerId?: string,
  signal?: AbortSignal,
) => Promise<CloudOperations[Name]['reply']>;

/** The rows whose updates the server announces. */
export type RealtimeRows = {
  pair_revisions: { pair_id: string; revision: number };
  account_pair_signals: { user_id: string; revision: number };
};
