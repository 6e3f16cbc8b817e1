import type { Services } from '@/server/functions/services';

/** No phone gets anything from a developer's machine: the log says what would have been sent. */
export const printNotice =
  (log: (text: string) => void): Services['push'] =>
  async ({ title, body, data }) =>
    log(`Push notice: ${title}: ${body} ${JSON.stringify(data)}`);
