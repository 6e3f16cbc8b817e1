import { explainCards, readAs } from '@/server/functions/ai/pairCards';
import type { Operation } from '@/server/functions/operation';
import { withOwnPair } from './state';

/** Tells from which sources the AI has made the cards of one selection. */
export const aiExplain: Operation<'ai_explain'> = (call) =>
  withOwnPair(call, async (_, turn) =>
    readAs(call.services, turn, (state) => explainCards(state, call.body.createdAt)),
  );
