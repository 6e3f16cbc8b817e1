import { Hono } from 'hono';
import { anywhere } from '@/server/common/anywhere';
import { databaseOn } from '@/server/common/databaseEngine';
import { openDatabaseServer } from '@/server/common/databaseServer';
import { type Send, sendLater } from '@/server/functions/noticesToSend';
import { limitMemory } from '@/server/functions/pairs/state/pairMemory';
import type { FunctionSettings, PushNotice, Services } from '@/server/functions/services';
import { adminOf } from './admin';
import { mediaBucket } from './mediaBucket';
import { openPeople } from './people';
import { receiptsOf, sendNotices } from './pushService';
import { asMeant, type Environment, MissingSetting, readProject, readPushService } from './settings';

declare const Deno: {
  env: { toObject(): Environment };
  serve(handler: (request: Request) => Response | Promise<Response>): unknown;
};
/** Only the hosted service has this. Plain Deno, in tests, doesn't. */
declare const EdgeRuntime: { waitUntil(work: Promise<unknown>): void } | undefined;

// An instance has 256 MB, and an upload is in memory several times over.
const LONGEST_BODY = 12 * 1024 * 1024;
/** How much of the pairs' states an instance keeps in memory, in characters of JSON. */
const REMEMBERED = 8_000_000;
/**
 * The database of a small project allows 60 connections, for all instances and for the service itself. Requests that
 * come to an instance at once take turns.
 */
const CONNECTIONS = 1;

const log = (text: string) => console.error(text);

/** The routes of one function. Each request finds its services in `c.var`. */
export type Routes = Hono<{
  Variables: {
    services: Services;
    send: Send;
  };
}>;

type HostedFunction = {
  /** The first part of all paths of this function. */
  name: string;
  /**
   * Adds the function's routes, and returns the settings that only this function needs. `slips` gets a sentence for
   * each wrong setting.
   */
  open: (routes: Routes, env: Environment, slips: string[]) => Partial<FunctionSettings>;
};

/**
 * Runs a function as one of any number of instances, which come and go. So its start changes nothing in the database.
 */
export function serve({ name, open }: HostedFunction): void {
  const app: Routes = new Hono();
  app.use(anywhere);
  try {
    const env = asMeant(Deno.env.toObject());
    const routes: Routes = new Hono();
    const slips: string[] = [];
    const { services, send } = openServices(env, open(routes, env, slips), slips);
    for (const slip of slips) log(slip);
    app.use(async (c, next) => {
      // The notices of a request leave together, and its reply doesn't wait for them.
      const notices: PushNotice[] = [];
      c.set('services', {
        ...services,
        push: async (notice) => void notices.push(notice),
        // The hosted service sets this header itself. In other headers, the sender could write any address.
        place: c.req.header('CF-Connecting-IP'),
      });
      c.set('send', send);
      await next();
      if (notices.length > 0) afterReply(send(notices).then((left) => sendLater(services, left)));
    });
    app.route(`/${name}`, routes);
  } catch (error) {
    if (!(error instanceof MissingSetting)) throw error;
    log(error.message);
    app.all('*', (c) => c.json({ code: 'SERVER_ERROR', message: error.message }, 503));
  }
  Deno.serve((request) => app.fetch(request));
}

/** Keeps the instance alive for work that nobody waits for. */
export function afterReply(work: Promise<unknown>): void {
  const ended = work.catch((error) => log(`Work after a reply failed: ${error}`));
  if (typeof EdgeRuntime !== 'undefined') EdgeRuntime.waitUntil(ended);
}

function openServices(env: Environment, settings: Partial<FunctionSettings>, slips: string[]) {
  const project = readProject(env, slips);
  const pushService = readPushService(env, slips);
  const admin = adminOf(project);
  const database = databaseOn(
    openDatabaseServer(project.databaseUrl, {
      connections: CONNECTIONS,
      rootCertificate: project.databaseCertificate,
    }),
  );
  limitMemory(database, REMEMBERED);
  const services: Omit<Services, 'push'> = {
    database,
    media: mediaBucket(project.publicAddress, admin),
    now: Date.now,
    ...openPeople(project, admin, database),
    log,
    settings: { aiSelections: false, longestBody: LONGEST_BODY, ...settings, trials: false },
  };
  const lookAtReceipts = receiptsOf(services, pushService);
  const send: Send = (notices) =>
    sendNotices(services, pushService, notices, (...taken) => afterReply(lookAtReceipts(...taken)));
  return { services, send };
}
