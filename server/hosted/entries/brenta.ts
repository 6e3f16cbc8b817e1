/*
 * Serves the main function of the hosted project: the application's requests at `/`, and at
 * `/clock` the work that is due. `open` reads the settings, adds the routes and returns what the
 * services need beyond the common ones. A faulty optional setting ends up in `slips`, which
 * `/clock` reports to the operator, while the instance goes on working.
 */
import { isUuid } from '@/domain/base/shapes';
import { readAiWriter } from '@/server/common/aiWriter';
import { answer } from '@/server/functions/answer';
import { brenta } from '@/server/functions/brenta';
import { clockWork } from '@/server/functions/clockWork';
import { readBody } from '@/server/functions/requestBody';
import type { Services } from '@/server/functions/services';
import { serve } from '@/server/hosted/instance';
import { requireSecret } from '@/server/hosted/secretHeader';
import { MissingSetting, orWithout, readClockSecret } from '@/server/hosted/settings';

serve({
  name: 'brenta',
  open: (routes, env, slips) => {
    const clockSecret = readClockSecret(env);
    routes.all('/', (c) => brenta(c.req.raw, c.var.services));
    routes.post('/clock', (c) =>
      answer(c.req.raw, c.var.services, async () => {
        const { services, send } = c.var;
        // Comes first, so that a caller without the secret starts no work.
        requireSecret(c.req.raw, services, {
          header: 'X-Clock-Secret',
          secret: clockSecret,
          hint: 'the setting CLOCK_SECRET is not the clock_secret in the vault of the database.',
        });
        await reach(services);
        const { people } = await readBody(c.req.raw, 100_000);
        // Without a list, `undefined` is passed on, which differs from an empty list. Entries that
        // aren't UUIDs are left out.
        await clockWork(services, Array.isArray(people) ? people.filter(isUuid) : undefined, send);
        return slips.length > 0 ? { slips } : {};
      }),
    );
    return {
      aiSelections: env.AI_SELECTIONS === '1',
      aiExplanations: env.AI_EXPLANATIONS === '1',
      aiWriter: orWithout(slips, () => readAiWriter(env, MissingSetting)),
    };
  },
});

/**
 * Fails when the database can't be reached. The operator calls `/clock` to see whether all is set up, so the error
 * names the settings to look at.
 */
async function reach({ database }: Services): Promise<void> {
  // PostgreSQL accepts a `SELECT` without columns, so this needs no table.
  await database.query('SELECT').catch((error) => {
    throw new Error(
      `The settings DATABASE_CERTIFICATE and DATABASE_URL don't lead to the database: ${error.message}`,
    );
  });
}
