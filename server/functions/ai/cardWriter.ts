import type { DayStamp } from '@/domain/base/common';
import { Refusal } from '@/server/functions/refusal';
import type { Services } from '@/server/functions/services';
import type { CardDraft, CardOrder } from './cardOrder';
import { counted } from './outsideOrders';
import { askOutsideWriter } from './outsideWriter';
import { writeFromTemplates } from './templateWriter';

/** Who writes: the texts that come with the server, or the service that its settings name. */
export async function writeCards(
  services: Services,
  orderer: { userId: string; day: DayStamp },
  order: CardOrder,
): Promise<CardDraft[]> {
  const { aiWriter } = services.settings;
  if (!aiWriter) return anyOf(writeFromTemplates(order));
  return counted(services, orderer, async () => anyOf(await askOutsideWriter(order, aiWriter, services.log)));
}

/** Without any, the writer knows too little of the two. */
function anyOf(drafts: CardDraft[]): CardDraft[] {
  if (drafts.length === 0) throw new Refusal('AI_MORE_CONTEXT');
  return drafts;
}
