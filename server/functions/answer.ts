import { compressedJson } from './compressed';
import { Refusal } from './refusal';
import type { Services } from './services';
import { jsonOf } from './storedJson';

/**
 * Turns the result of a request into the response. Faults of the server are only logged, and the phone gets no details.
 * Each response has the server's time, since the clock of a phone may be hours off.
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

/**
 * Not with `Response.json`, which makes a stream of the text: for a short answer, that takes longer than all the rest.
 */
const json = (content: object, status: number) =>
  new Response(JSON.stringify(content), { status, headers: { 'Content-Type': 'application/json' } });
