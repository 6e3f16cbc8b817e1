import { randomUUID } from 'node:crypto';
import { setTimeout as pause } from 'node:timers/promises';
import { type Context, Hono } from 'hono';
import { html } from 'hono/html';
import { birthdayEvent } from '@/domain/calendar/birthdayEvent';
import { action } from '@/server/functions/operations/action';
import { inviteAccept, inviteCreate } from '@/server/functions/operations/invitations';
import { profile } from '@/server/functions/operations/profile';
import type { Body } from '@/server/functions/requestBody';
import type { PushNotice, Services } from '@/server/functions/services';
import { hashPassword } from './auth/passwords';
import { admit } from './auth/users';
import type { Mail, Mailer } from './mail';
import { formOf, notForStrangers, standInPage } from './standInPage';

/** What happens to the next request for an operation: it has to wait, is refused, or both. */
type Obstacle = { operation: string; delay: number; refusal: string };
type Account = { nickname: string; email: string; password: string };

export type Trials = {
  mail: Mailer['mail'];
  push: Services['push'];
  routes: (services: Services) => Hono;
};

const MOST_KEPT = 100;

/**
 * For trying things out, and for tests: shows the mails and push notices, makes a pair of two new accounts, and delays
 * or refuses requests. Whoever reaches these pages sees the mailed codes, and can sign in as anybody.
 */
export function openTrials({ mail, push }: Pick<Services, 'push'> & Mailer): Trials {
  const mails: Mail[] = [];
  const notices: PushNotice[] = [];
  const accounts: Account[] = [];
  const obstacles: Obstacle[] = [];
  const keep = <Item>(items: Item[], ...more: Item[]) => {
    items.push(...more);
    items.splice(0, items.length - MOST_KEPT);
  };

  const routes = (services: Services) => {
    const app = new Hono();

    app.use('/functions/v1/brenta', async (c, next) => {
      if (obstacles.length === 0 || c.req.method !== 'POST') return next();
      const body = await c.req.raw
        .clone()
        .json()
        .catch(() => ({}));
      const place = obstacles.findIndex((obstacle) => obstacle.operation === body?.operation);
      const [obstacle] = place < 0 ? [] : obstacles.splice(place, 1);
      await pause(obstacle?.delay ?? 0);
      if (!obstacle?.refusal) return next();
      return c.json({ code: obstacle.refusal }, obstacle.refusal === 'SERVER_ERROR' ? 500 : 400);
    });

    app.use('/__brenta/trials/*', notForStrangers);
    app.get('/__brenta/trials', (c) => c.html(standInPage('Для проб', overview(mails, notices, accounts))));
    app.get('/__brenta/trials/record', (c) => c.json({ mails, notices, accounts }));

    app.post('/__brenta/trials/pair', async (c) => {
      keep(accounts, ...(await makePair(services)));
      return back(c);
    });
    app.post('/__brenta/trials/obstacle', async (c) => {
      const { operation, delay, refusal } = await formOf(c);
      keep(obstacles, {
        operation: String(operation ?? ''),
        delay: Math.min(Math.max(Number(delay) || 0, 0), 120_000),
        refusal: String(refusal ?? ''),
      });
      return back(c);
    });
    return app;
  };

  return {
    mail: async (letter) => {
      keep(mails, letter);
      await mail(letter);
    },
    push: async (notice) => {
      keep(notices, notice);
      await push(notice);
    },
    routes,
  };
}

const back = (c: Context) => c.redirect('/__brenta/trials', 303);

async function makePair(services: Services): Promise<Account[]> {
  const password = randomUUID().slice(0, 8);
  const passwordHash = await hashPassword(password);
  const join = async (nickname: string, gender: string, birthday: string, name: string) => {
    const email = `${name}-${password}@example.com`;
    const now = services.now();
    const newcomer = { email, provider: 'email', now } as const;
    const id = await admit(services.database, newcomer, randomUUID(), passwordHash);
    // The operations below need a caller who is signed in.
    const sessionId = randomUUID();
    await services.database.query('INSERT INTO sessions (id, user_id, created_at) VALUES ($1, $2, $3)', [
      sessionId,
      id,
      now,
    ]);
    const call = (body: Body) => ({ services, caller: { id, sessionId }, body });
    const done = { setup_step: 'done', onboarding_step: 'done' };
    await profile(call({ nickname, gender, birthday, timezone: 'Europe/Moscow', ...done }));
    return { account: { nickname, email, password }, call };
  };
  const herBirthday = '1997-05-17';
  const anna = await join('Анна', 'female', herBirthday, 'anna');
  const boris = await join('Борис', 'male', '1995-11-03', 'boris');
  const { code } = (await inviteCreate(anna.call({}))) as { code: string };
  await inviteAccept(boris.call({ code }));
  // `inviteAccept` has put Boris's birthday into the calendar. Anna's would come from the onboarding, which is skipped
  // here.
  const event = birthdayEvent([], 'me', 'Анна', herBirthday);
  await action(anna.call({ operationId: randomUUID(), action: { type: 'EVENT_SAVE', event } }));
  return [anna.account, boris.account];
}

function overview(mails: Mail[], notices: PushNotice[], accounts: Account[]) {
  const list = <Item>(items: Item[], empty: string, show: (item: Item) => ReturnType<typeof html>) =>
    items.length === 0
      ? html`<p>${empty}</p>`
      : html`<ul>${[...items].reverse().map((item) => html`<li>${show(item)}</li>`)}</ul>`;
  return html`
  <h2>Готовая пара</h2>
  ${list(
    accounts,
    'Два аккаунта, которые уже нашли друг друга.',
    ({ nickname, email, password }) => html`<b>${nickname}</b><br>${email}<br>Пароль: ${password}`,
  )}
  <form method="post" action="/__brenta/trials/pair"><button>Создать пару</button></form>
  <h2>Письма</h2>
  ${list(mails, 'Писем ещё не было.', ({ to, subject, text }) => html`<b>${subject}</b><br>${to}<pre>${text}</pre>`)}
  <h2>Уведомления</h2>
  ${list(notices, 'Уведомлений ещё не было.', ({ title, body }) => html`<b>${title}</b><pre>${body}</pre>`)}
  <h2>Помеха на один раз</h2>
  <form method="post" action="/__brenta/trials/obstacle">
    <label for="operation">Операция</label>
    <input id="operation" name="operation" placeholder="action" required>
    <label for="delay">Задержка, мс</label>
    <input id="delay" name="delay" inputmode="numeric" placeholder="5000">
    <label for="refusal">Отказать с кодом</label>
    <input id="refusal" name="refusal" placeholder="SERVER_ERROR">
    <button>Поставить</button>
  </form>`;
}
