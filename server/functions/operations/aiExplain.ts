import { explainCards, readAs } from '@/server/functions/ai/pairCards';
import type { Operation } from '@/server/functions/operation';
import { withOwnPair } from './state';

/** Tells from what the cards of a selection were made. */
export const aiExplain: Operation<'ai_explain'> = (call) =>
  withOwnPair(call, async (_, turn) =>
    readAs(call.services, turn, (state) => explainCards(state, call.body.createdAt)),
  );
