import { compressedJson } from './compressed';
import { Refusal } from './refusal';
import type { Services } from './services';
import { jsonOf } from './storedJson';

/**
 * Turns what a request comes to into its answer. What goes wrong here is told to nobody but our own log. Each answer
 * brings the time: the clock of a phone may be hours off.
 */
export async function answer(
  request: Request,
  services: Pick<Services, 'log' | 'now'>,
  work: () => Promise<object>,
): Promise<Response> {
  const response = await outcomeOf(request, services, work);
  response.headers.set('X-Server-Time', `${services.now()}`);
  return response;
}

async function outcomeOf(
  request: Request,
  { log }: Pick<Services, 'log'>,
  work: () => Promise<object>,
): Promise<Response> {
  try {
    return await compressedJson(request, jsonOf(await work()));
  } catch (error) {
    if (error instanceof Refusal) return json({ code: error.code }, error.status);
    log(`A request failed: ${error instanceof Error ? error.stack : error}`);
    return json({ code: 'SERVER_ERROR' }, 500);
  }
}

/** `Response.json` makes a stream of the text, which takes longer than many an answer. */
const json = (content: object, status: number) =>
  new Response(JSON.stringify(content), { status, headers: { 'Content-Type': 'application/json' } });
