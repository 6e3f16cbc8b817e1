import type { doneAnswer, mediaMark, skippedAnswer, withoutPhotoAnswer } from '@/domain/activities/answers';
import type { dateInterestMark } from '@/domain/activities/dateInterest';
import type { reactionsMark } from '@/domain/activities/ideas';
import type { confirmedAnswer } from '@/domain/catalogue/agreement';
import type { NotificationCategory, OpenTarget } from '@/domain/dialogue/notifications';
import type { PairState } from '@/domain/records/pairState';
import type { RUBY_ENTRY_VERSION, RUBY_VERSION } from '@/domain/rewards/rubies';
import type { CloudOperations, RealtimeRows, RefusalCode } from './functionContract';
import type { PARTNER_JOINED } from './games/gameInvitations';
import type { moodRequestMark } from './moods/moodReducer';
import type released from './releasedNames.json';
import type { SERIES } from './rewards/activitySeries';
import type { ACTIVITY_DAY, LAST_VISIT } from './rewards/pastRewards';

/**
 * Released phones know these fields and values by their names, and so do the records that lie in the database. A name that
 * has gone from the types doesn't compile here: it has to come back. After each release, its new names are added to
 * `releasedNames.json`.
 */
export type ReleasedNames = Known<
  Unknown<
    typeof released,
    {
      state: PairState;
      operations: CloudOperations;
      refusals: RefusalCode;
      rows: RealtimeRows;
      notice: OpenTarget & { deliveryId: string };
      switches: NotificationCategory;
      texts: TellingText;
      counts: CountKey;
    }
  >
>;

/** Texts by which the meaning of a stored record is known, such as the answer «Вопрос пропущен.». */
type TellingText =
  | typeof skippedAnswer
  | typeof doneAnswer
  | typeof withoutPhotoAnswer
  | typeof confirmedAnswer
  | typeof PARTNER_JOINED
  | typeof mediaMark
  | typeof reactionsMark
  | typeof dateInterestMark
  | typeof moodRequestMark;

/** The keys in `rewardCounts` by which a pair's days in a row and its rubies are known. */
type CountKey =
  typeof ACTIVITY_DAY | typeof LAST_VISIT | typeof SERIES | typeof RUBY_VERSION | typeof RUBY_ENTRY_VERSION;

/** Compiles only if `Name` is `never`. Otherwise the compiler's message has the names that are unknown. */
type Known<Name extends never> = Name;

/**
 * Those of the `Names` that `Type` doesn't have as fields or values, also in records within records. `Names` is built
 * like `releasedNames.json`.
 */
type Unknown<Names, Type> = Names extends object
  ? {
      [Name in keyof Names & string]: Name extends NamesOf<Type>
        ? Unknown<Names[Name], Below<Type, Name>>
        : Name;
    }[keyof Names & string]
  : never;

/** The names of the fields of a record, or of the records in a list. For a type of texts, the texts themselves. */
type NamesOf<Type> = Type extends string
  ? Type
  : Type extends readonly (infer Item)[]
    ? NamesOf<Item>
    : Type extends object
      ? keyof Type & string
      : never;

type Below<Type, Name> = Type extends string
  ? never
  : Type extends readonly (infer Item)[]
    ? Below<Item, Name>
    : Name extends keyof Type
      ? Type[Name]
      : never;
