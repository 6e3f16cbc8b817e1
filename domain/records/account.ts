import type { DayStamp, Person } from '@/domain/base/common';
import type { CatalogueUpdate } from '@/domain/catalogue/types';
import type { PairState } from './pairState';

/** Revisions are whole numbers that may have been stored as text. */
export type Revision = number | string;

export type AccountProfile = {
  id: string;
  nickname: string | null;
  gender: 'female' | 'male' | null;
  /** An uploaded picture: `remoteMark` and its path on the server. */
  avatar: string | null;
  birthday: DayStamp | null;
  living: string | null;
  timezone: string;
  /** "done" once the set-up is finished. */
  setup_step: string;
  onboarding_step: string;
  notification_prompted: boolean;
  /** Rises whenever the user's pair or role changes. */
  pair_scope_version?: Revision;
};

export type AccountPair = {
  id: string;
  /** Which person of the pair's state this user is. */
  role: Person;
  /** Both have joined. */
  connected: boolean;
  partner?: Pick<AccountProfile, 'nickname' | 'gender' | 'avatar'> | null;
  /** The id of the partner, also after the partner has left. Absent if nobody else has ever joined this pair. */
  companion?: string;
  /**
   * At least one of the two hasn't written or done anything in this pair yet. If they part now, each keeps what they
   * have made themselves, and nothing of the partner's.
   */
  isNew?: boolean;
};

export type Invitation = {
  pair_id: string;
  code: string;
  /** A date and time, or "infinity". */
  expires_at: string;
  /**
   * What a new partner doesn't get to see. With "history" it is everything that the user has shared with an earlier
   * partner, and with "talk" only the messages and answers that the user wrote while alone.
   */
  stays_behind?: 'talk' | 'history';
  /** The earlier partner still has an account. If they accept the invitation, the two go on with their history. */
  may_return?: boolean;
};

/** The server's record of the signed-in user. */
export type AccountSnapshot = {
  profile: AccountProfile;
  pair?: AccountPair;
  invitation?: Invitation;
  /** Of the pair's state. */
  revision?: Revision;
  state?: PairState;
  /** From where to load the uploaded files, by their references, such as `profile.avatar`. */
  mediaUrls?: Record<string, string>;
  catalogue?: CatalogueUpdate;
  /** The device already has the newest state, so the server leaves out `state`. */
  notModified?: boolean;
  /**
   * Two states with the same tag are the same. If a tag begins with a time in milliseconds and a ".", the device has to
   * ask for a new state at that time.
   */
  stateTag?: string;
  mediaTag?: string;
  /** A tag for each field of the state, by which the server knows which fields the device still lacks. */
  sectionTags?: Record<string, string>;
  /** Always equal to `revision`. This is the field that is compared with the revisions that the server announces. */
  signalRevision?: Revision;
};
