import { moodDayStamp } from '@/domain/moods/moodRules';
import { writeCards } from '@/server/functions/ai/cardWriter';
import { beginOrder, endOrder, othersOrderEnded } from '@/server/functions/ai/outsideOrders';
import {
  addCards,
  checkDailyLimit,
  checkWanted,
  newestSelection,
  orderCards,
  readAs,
} from '@/server/functions/ai/pairCards';
import type { Call, Operation } from '@/server/functions/operation';
import { planChange, storeChange } from '@/server/functions/pairs/changePair';
import { notingDeed } from '@/server/functions/pairs/people/deeds';
import { Refusal } from '@/server/functions/refusal';
import { requestIdIn } from '@/server/functions/requestBody';
import type { Database } from '@/server/functions/services';
import { snapshot } from '@/server/functions/snapshot';
import { withOwnPair } from './state';

/**
 * Makes a new selection of cards for the pair. A phone repeats its request until it has got one: the same id never
 * makes a second selection, and may be tried again after a failure.
 */
export const aiGenerate: Operation<'ai_generate'> = async (call) => {
  const { services } = call;
  const wanted = await lookWhatIsWanted(call);
  if (!wanted) return withOwnPair(call, async (...own) => ({ snapshot: await snapshot(services, ...own) }));

  const { pairId } = wanted.membership;
  if (wanted.begun) {
    try {
      return await writeSelection(call, wanted);
    } finally {
      await endOrder(services, pairId);
    }
  }
  await othersOrderEnded(services, pairId);
  return withOwnPair(call, async (account, turn) => {
    if ((await readAs(services, turn, newestSelection)) <= wanted.known) throw new Refusal('AI_BUSY');
    return { snapshot: await snapshot(services, account, turn) };
  });
};

type Wanted = NonNullable<Awaited<ReturnType<typeof lookWhatIsWanted>>>;

/** Answers null if there is already a selection that this request may have. */
function lookWhatIsWanted(call: Call) {
  const { services, body } = call;
  return withOwnPair(call, async (_, turn) => {
    if (await isDone(services.database, requestOf(call))) return null;
    const wanted = await readAs(services, turn, (state) => {
      checkWanted(state);
      const known = newestSelection(state);
      // The partner has got a selection that this phone hasn't seen yet, and each selection is for both. Older phones
      // don't send `known`.
      if (typeof body.known === 'number' && known > body.known) return null;
      checkDailyLimit(state, services.now());
      return { order: orderCards(state), known, day: moodDayStamp(services.now()) };
    });
    const { membership } = turn;
    return wanted && { ...wanted, membership, begun: await beginOrder(services, membership.pairId) };
  });
}

async function writeSelection(call: Call, { order, known, day, membership }: Wanted) {
  const { services } = call;
  const { pairId, partner } = membership;
  // Writing takes long. So it is done outside of `withPair`, and the two can go on using their pair.
  const drafts = await writeCards(services, { userId: call.caller.id, day }, order);
  return withOwnPair(call, async (account, turn) => {
    const now = turn.membership;
    // Somebody has joined or left meanwhile, and the cards speak of the former two.
    if (now.pairId !== pairId || now.partner?.id !== partner?.id) throw new Refusal('AI_CONTEXT_CHANGED');
    const request = requestOf(call);
    if (await isDone(services.database, request)) {
      return { snapshot: await snapshot(services, account, turn) };
    }
    const planned = await planChange(services, turn, (current) => {
      checkWanted(current);
      // Both partners have asked at the same moment. The selection that was made first is for both of them.
      if (newestSelection(current) > known) return current;
      return addCards(current, order, drafts, services.now());
    });
    const after = await storeChange(services, turn, planned, [
      ['INSERT INTO applied_operations (user_id, operation_id) VALUES ($1, $2)', request],
      ...notingDeed(turn.membership, services.now()),
    ]);
    return { snapshot: await snapshot(services, account, after) };
  });
}

const requestOf = ({ caller, body }: Call): string[] => [caller.id, `ai:${requestIdIn(body)}`];

async function isDone(database: Database, request: string[]): Promise<boolean> {
  const rows = await database.query(
    'SELECT 1 FROM applied_operations WHERE user_id = $1 AND operation_id = $2',
    request,
  );
  return rows.length > 0;
}
