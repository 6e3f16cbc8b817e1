import { answer } from '@/server/functions/answer';
import { telegram } from '@/server/functions/telegram';
import { afterReply, serve } from '@/server/hosted/instance';
import { readBot } from '@/server/hosted/settings';
import { hearUpdate, say } from '@/server/hosted/telegramBot';

serve({
  name: 'telegram',
  open: (routes, env, slips) => {
    const bot = readBot(env, slips);
    routes.all('/', (c) => telegram(c.req.raw, c.var.services));
    if (!bot) return {};
    routes.post('/webhook', (c) =>
      answer(c.req.raw, c.var.services, async () => {
        // Telegram repeats an update until it is taken, so that must not depend on what the bot says to it.
        for (const saying of await hearUpdate(c.req.raw, c.var.services, bot)) afterReply(say(bot, saying));
        return {};
      }),
    );
    return { telegram: bot };
  },
});
