import { Hono } from 'hono';
import { html } from 'hono/html';
import type { Services } from '@/server/functions/services';
import { confirmChallenge, signLaunch, telegram } from '@/server/functions/telegram';
import { formOf, notForStrangers, standInPage } from './standInPage';

const PAGE = '/__brenta/telegram';

/**
 * Stands in for the Telegram bot: a page asks for a user name, and believes it. If other computers can reach this
 * server, `settings.telegram` is missing. Then there is no such page, and nobody can sign in with Telegram.
 */
export function telegramBot(services: Services): Hono {
  const routes = new Hono();

  routes.all('/functions/v1/telegram', async (c) => {
    const response = await telegram(c.req.raw, services);
    const { url } = (await response.clone().json()) as { url?: string };
    if (url) {
      const page = new URL(PAGE + new URL(url).search, c.req.url).href;
      services.log(`Somebody goes to the Telegram bot. Answer in its place: ${page}`);
    }
    return response;
  });

  const bot = services.settings.telegram;
  if (!bot) return routes;

  routes.get(PAGE, notForStrangers, (c) => c.html(standInPage('Telegram', form())));

  routes.post(PAGE, notForStrangers, async (c) => {
    const name = String((await formOf(c)).name ?? '')
      .trim()
      .toLowerCase();
    if (!/^[a-z\d_]{1,32}$/.test(name)) return c.html(standInPage('Telegram', form(name)), 400);
    const [, startCode] = /^a_([\da-f]{32})$/.exec(c.req.query('start') ?? '') ?? [];
    const expected = startCode !== undefined && (await confirmChallenge(services, startCode, name));
    const fields = { id: name, first_name: name, auth_date: String(Math.floor(services.now() / 1000)) };
    const query = new URLSearchParams({
      telegram_login: '1',
      ...fields,
      hash: signLaunch(fields, bot.token),
    });
    return c.html(standInPage('Telegram', welcome(expected, `/?${query}`)));
  });

  return routes;
}

const form = (refused?: string) => html`
  <p>Эта страница заменяет бота в Telegram, пока Kerno работает на твоём компьютере. Назовись как угодно.</p>
  <form method="post">
    <label for="name">Имя пользователя</label>
    <input id="name" name="name" value="${refused ?? ''}" placeholder="anna" autocomplete="username" required autofocus>
    ${refused === undefined ? '' : html`<p role="alert">Подойдут латинские буквы, цифры и «_».</p>`}
    <button>Продолжить</button>
  </form>`;

const welcome = (expected: boolean, address: string) => html`
  <p>${expected ? 'Готово. Возвращайся в Kerno: там уже всё знают.' : 'Сейчас здесь никто не ждёт подтверждения.'}</p>
  <p>Если этот Telegram уже подключён, можно сразу <a href="${address}">открыть Kerno</a>.</p>`;
