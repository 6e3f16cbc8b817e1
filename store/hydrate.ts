import { serverNow } from '@/domain/base/clocks';
import { fields, fieldsOf, isFiniteNumber, isRecord } from '@/domain/base/shapes';
import type { PairState } from '@/domain/records/pairState';
import type { Heart } from '@/domain/records/rewards';
import { settleHeart } from '@/domain/rewards/points';
import { syncMomentMessages } from '@/domain/space/memories';
import { migratePairCalendar } from './calendar/calendarMigration';
import { restoreCheckinSchedule } from './calendar/checkinSchedule';
import { restoreChatRead } from './dialogue/readMarks';
import { SCHEMA_VERSION } from './emptyState';
import { restoreActivityFavorites } from './favourites';
import { MOST_TOGETHER, validAliasWords } from './games/ownAliasWords';
import { expireMoodProposals } from './moods/moodProposals';
import { restoredFields, texts } from './restoredFields';
import { retireCompanionData } from './retiredFeatures';
import { restoreWishBoard } from './wishes/wishBoard';

/** The schema version since which the pair has one balance. Before, each partner had points of their own. */
const COMMON_BALANCE = 4;
/** The schema version since which the field `heart` has its present form. An older one is replaced. */
const PRESENT_HEART = 8;

type Stored = Record<string, unknown>;

/**
 * Brings a state that any version may have stored into today's form.
 *
 * **The application doesn't use this so far:** the server's states are taken as they are, and no phone sends the action
 * `HYDRATE`. So don't migrate records here: see `PairState`.
 *
 * @param current what the stored state lacks is taken from here
 */
export function hydrate(current: PairState, value: unknown): PairState {
  if (!isRecord(value)) return current;
  const now = serverNow();
  const stored = retireCompanionData(value);
  const version = isFiniteNumber(stored.schemaVersion) ? stored.schemaVersion : 0;
  const activityPoints = Math.max(0, storedBalance(stored, version) ?? current.activityPoints);

  const state: PairState = {
    ...current,
    ...restoredFields(stored),
    schemaVersion: SCHEMA_VERSION,
    hydrated: true,
    mood: null,
    completedBy: completedBy(stored),
    activityPoints,
    heart:
      version >= PRESENT_HEART && isHeart(stored.heart)
        ? stored.heart
        : { basis: activityPoints, at: now, seenAt: now },
    aliasWords: validAliasWords(stored.aliasWords, MOST_TOGETHER) ? stored.aliasWords : [],
    checkinSchedule: restoreCheckinSchedule(stored.checkinSchedule),
    checkinReminderAt: isFiniteNumber(stored.checkinReminderAt) ? stored.checkinReminderAt : undefined,
  };
  const whole: PairState = {
    ...state,
    ...migratePairCalendar(state, stored),
    chatRead: restoreChatRead(state.messages, stored.chatRead),
    wishBoard: restoreWishBoard(stored.wishBoard, state.wishes),
    favoriteActivities: restoreActivityFavorites(stored.favoriteActivities, state.savedDates),
  };
  return settleHeart(expireMoodProposals(syncMomentMessages(whole), now), now);
}

function storedBalance({ points, activityPoints }: Stored, version: number): number | undefined {
  if (version < COMMON_BALANCE && isRecord(points)) {
    return [points.me, points.partner].filter(isFiniteNumber).reduce((sum, own) => sum + own, 0);
  }
  return isFiniteNumber(activityPoints) ? activityPoints : undefined;
}

const isHeart = fields<Heart>({
  basis: (basis) => isFiniteNumber(basis) && basis >= 0,
  at: isFiniteNumber,
  seenAt: isFiniteNumber,
});

/** The oldest versions stored only what the pair had completed, and not who. That counts for "me". */
function completedBy(stored: Stored): PairState['completedBy'] {
  const { me, partner } = fieldsOf(stored.completedBy);
  return { me: texts(Array.isArray(me) ? me : stored.completedGames), partner: texts(partner) };
}
