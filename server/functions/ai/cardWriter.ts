import type { FunctionSettings } from '@/server/functions/services';
import type { CardDraft, CardOrder } from './cardOrder';
import { askOutsideWriter } from './outsideWriter';
import { writeFromTemplates } from './templateWriter';

/** Who writes: the texts that come with the server, or the service that its settings name. */
export async function writeCards(order: CardOrder, { aiWriter }: FunctionSettings): Promise<CardDraft[]> {
  return aiWriter ? askOutsideWriter(order, aiWriter) : writeFromTemplates(order);
}
