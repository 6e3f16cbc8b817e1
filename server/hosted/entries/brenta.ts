import { readAiWriter } from '@/server/common/aiWriter';
import { answer } from '@/server/functions/answer';
import { brenta } from '@/server/functions/brenta';
import { clockWork } from '@/server/functions/clockWork';
import { serve } from '@/server/hosted/instance';
import { requireSecret } from '@/server/hosted/secretHeader';
import { MissingSetting, readClockSecret } from '@/server/hosted/settings';

serve({
  name: 'brenta',
  open: (routes, env) => {
    const clockSecret = readClockSecret(env);
    routes.all('/', (c) => brenta(c.req.raw, c.var.services));
    routes.post('/clock', (c) =>
      answer(c.req.raw, c.var.services, async () => {
        requireSecret(c.req.raw, 'X-Clock-Secret', clockSecret);
        await clockWork(c.var.services, c.var.tell);
        return {};
      }),
    );
    return { aiSelections: env.AI_SELECTIONS === '1', aiWriter: readAiWriter(env, MissingSetting) };
  },
});
