import type { DayStamp, Person } from '@/domain/base/common';
import type { CatalogueUpdate } from '@/domain/catalogue/types';
import type { PairState } from './pairState';

/** Revisions are whole numbers that may have been stored as text. */
export type Revision = number | string;

export type AccountProfile = {
  /** The user's id. */
  id: string;
  nickname: string | null;
  gender: 'female' | 'male' | null;
  /** A media reference. */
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
  /** The id of the one with whom the user is here, or was before that one has gone. Nobody's where nobody else has lived. */
  companion?: string;
  /** Until both have done something here, each has only what is their own, also when the other one has gone. */
  isNew?: boolean;
};

export type Invitation = {
  pair_id: string;
  code: string;
  /** A date and time, or "infinity". */
  expires_at: string;
  /** What a new partner doesn't get to see: all that was lived there with somebody else, or what one who is alone again has said. */
  stays_behind?: 'talk' | 'history';
  /** That one still has an account, and the two would go on there. */
  may_return?: boolean;
};

/** The server's record of the signed-in user. What the application doesn't read is carried along. */
export type AccountSnapshot = {
  profile: AccountProfile;
  pair?: AccountPair;
  invitation?: Invitation;
  /** Of the pair's state. */
  revision?: Revision;
  state?: PairState;
  /** By media reference, an address that can be shown; "" where none is known. */
  mediaUrls?: Record<string, string>;
  catalogue?: CatalogueUpdate;
  /** The state is the one that the device has. */
  notModified?: boolean;
  /** Two states with the same tag are the same. A time in front of a point says when to ask again. */
  stateTag?: string;
  mediaTag?: string;
  /** By field of the state. */
  sectionTags?: Record<string, string>;
  /** The signal that this snapshot covers. */
  signalRevision?: Revision;
};
