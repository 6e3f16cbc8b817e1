import { Refusal } from './refusal';
import type { Services } from './services';

/** Turns what a request comes to into its answer. What goes wrong here is told to nobody but our own log. */
export async function answer({ log }: Pick<Services, 'log'>, work: () => Promise<object>): Promise<Response> {
  try {
    return Response.json(await work());
  } catch (error) {
    if (error instanceof Refusal) return Response.json({ code: error.code }, { status: error.status });
    log(`A request failed: ${error instanceof Error ? error.stack : error}`);
    return Response.json({ code: 'SERVER_ERROR' }, { status: 500 });
  }
}
