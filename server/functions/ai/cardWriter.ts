import type { DayStamp } from '@/domain/base/common';
import { Refusal } from '@/server/functions/refusal';
import type { Services } from '@/server/functions/services';
import type { CardDraft, CardOrder } from './cardOrder';
import { counted } from './outsideOrders';
import { askOutsideWriter } from './outsideWriter';
import { writeFromTemplates } from './templateWriter';

/**
 * Has new cards written by the service that the settings name, or else fills in the texts that come with the server.
 */
export async function writeCards(
  services: Services,
  orderer: { userId: string; day: DayStamp },
  order: CardOrder,
): Promise<CardDraft[]> {
  const { aiWriter } = services.settings;
  if (!aiWriter) return anyOf(writeFromTemplates(order));
  return counted(services, orderer, async () => anyOf(await askOutsideWriter(order, aiWriter, services.log)));
}

/** Refuses if there are no cards: then the two have shared too little to write about. */
function anyOf(drafts: CardDraft[]): CardDraft[] {
  if (drafts.length === 0) throw new Refusal('AI_MORE_CONTEXT');
  return drafts;
}
