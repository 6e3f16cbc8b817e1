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
        // Telegram sends an update again until it gets a good answer. So the bot's own messages, which may fail, are
        // sent after the answer.
        for (const saying of await hearUpdate(c.req.raw, c.var.services, bot)) afterReply(say(bot, saying));
        return {};
      }),
    );
    return { telegram: bot };
  },
});
