import type { Services } from '@/server/functions/services';
import type { CardDraft, CardOrder } from './cardOrder';
import { countOrder } from './outsideOrders';
import { askOutsideWriter } from './outsideWriter';
import { writeFromTemplates } from './templateWriter';

/** Who writes: the texts that come with the server, or the service that its settings name. */
export async function writeCards(services: Services, pairId: string, order: CardOrder): Promise<CardDraft[]> {
  const { aiWriter } = services.settings;
  if (!aiWriter) return writeFromTemplates(order);
  await countOrder(services, pairId);
  return askOutsideWriter(order, aiWriter, services.log);
}
