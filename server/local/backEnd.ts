import { AsyncLocalStorage } from 'node:async_hooks';
import { randomUUID } from 'node:crypto';
import type { IncomingMessage } from 'node:http';
import type { Socket } from 'node:net';
import { join } from 'node:path';
import { Hono } from 'hono';
import { anywhere } from '@/server/common/anywhere';
import { brenta } from '@/server/functions/brenta';
import { clockWork } from '@/server/functions/clockWork';
import { catchUpWithClock } from '@/server/functions/pairs/state/revisions';
import type { Services } from '@/server/functions/services';
import { placeOf } from './auth/guesses';
import { openSignIn } from './auth/signIn';
import { addTelegramUser } from './auth/users';
import { type OpenDatabase, openDatabase } from './database';
import { linkPreviews } from './linkPreviews';
import { printMail } from './mail';
import { openMedia } from './media/mediaFiles';
import { printNotice } from './pushNotices';
import { openRealtime } from './realtime/realtime';
import type { ServerSettings } from './settings';
import { openSigners } from './signer';
import { isFromThisComputer } from './standInPage';
import { telegramBot } from './telegramBot';
import { openTrials } from './trials';

export type BackEnd = {
  routes: Hono;
  /** Takes over a connection that asks for a web socket of the back end. */
  upgrade: (request: IncomingMessage, socket: Socket, head: Buffer) => void;
  close: () => Promise<void>;
};

const CLOCK_EVERY = 5000;
const isLocal = (host: string) => ['127.0.0.1', '::1', 'localhost'].includes(host);

/** The server functions with all that a hosted service would put around them, on the data in one folder. */
export async function openBackEnd(settings: ServerSettings): Promise<BackEnd> {
  const database = await openDatabase(join(settings.dataFolder, 'database'), settings.databaseUrl);
  try {
    return await openAround(database, settings);
  } catch (error) {
    await database.close();
    throw error;
  }
}

async function openAround(database: OpenDatabase, settings: ServerSettings): Promise<BackEnd> {
  const { dataFolder, host, log = console.log, now = Date.now, listensAfter } = settings;
  await catchUpWithClock(database, now());
  const signers = openSigners(join(dataFolder, 'key'));
  // The pages in place of Google and Telegram believe whoever uses them, and the pages of `openTrials` show mailed
  // codes. So all these pages exist only when nobody but the person at this computer can reach the server.
  const alone = isLocal(host);
  const print = { mail: printMail(log), push: printNotice(log) };
  const trials = alone && settings.functions?.trials ? openTrials(print) : null;
  const { mail, push } = trials ?? print;
  const signIn = await openSignIn({ database, signers, mail, now, log, google: alone });
  const realtime = await openRealtime({ database, now, log, holderOf: signIn.signedIn, listensAfter });

  // Phones reach this server by different addresses. In a reply, the addresses of files begin with the one that the
  // request has used.
  const requestOrigin = new AsyncLocalStorage<string>();
  const origin = () => requestOrigin.getStore() ?? '';
  const media = openMedia({ folder: join(dataFolder, 'media'), database, signers, origin, now });
  const services: Services = {
    database,
    media: media.store,
    push,
    now,
    holderOf: signIn.holderOf,
    signInToken: signIn.signInToken,
    newTelegramUser: (email) => addTelegramUser(database, email, now()),
    log,
    settings: {
      aiSelections: false,
      // A made-up name that no real bot can have, so that the link never opens somebody's bot.
      telegram: alone ? { bot: '_this_computer_', token: randomUUID() } : undefined,
      ...settings.functions,
      // Lets a request replace the whole state of a pair. So requests from other computers get `withoutTrials`.
      trials: trials !== null,
    },
  };

  const routes = new Hono();
  routes.use((c, next) => requestOrigin.run(new URL(c.req.url).origin, next));
  routes.use('/auth/v1/*', anywhere);
  routes.use('/functions/v1/*', anywhere);
  routes.use('/media/*', anywhere);
  routes.route('/auth/v1', signIn.routes);
  if (trials) routes.route('/', trials.routes(services));
  const withoutTrials = { ...services, settings: { ...services.settings, trials: false } };
  routes.all('/functions/v1/brenta', (c) =>
    brenta(c.req.raw, { ...(trials && isFromThisComputer(c) ? services : withoutTrials), place: placeOf(c) }),
  );
  routes.route('/', telegramBot(services));
  routes.route('/media', media.routes);
  routes.route('/__brenta', linkPreviews());

  const clock = everySoOften(CLOCK_EVERY, () => clockWork(services), log);
  return {
    routes,
    upgrade: realtime.upgrade,
    close: async () => {
      await clock.stop();
      await realtime.close();
      await database.close();
    },
  };
}

/** Begins the work every `pause` milliseconds, or when the run before has ended, if that takes longer. */
function everySoOften(pause: number, work: () => Promise<void>, log: (text: string) => void) {
  let running = Promise.resolve();
  const timer = setInterval(() => {
    running = running.then(work).catch((error) => log(`Work by the clock failed: ${error.stack}`));
  }, pause);
  return {
    stop: () => {
      clearInterval(timer);
      return running;
    },
  };
}
