import { rmSync } from 'node:fs';
import { setTimeout as pause } from 'node:timers/promises';
import { createClient, type SupabaseClient } from '@supabase/supabase-js';
import { Hono } from 'hono';
import WebSocket from 'ws';
import { startServer } from '@/server/local/server';
import type { ServerSettings } from '@/server/local/settings';
import { mailedCode } from '@/server/testing/mailedCode';
import type { StoreAction } from '@/store/actions';
import { newDataFolder } from './newDataFolder';
import { ownDatabase } from './ownDatabase';

// What the server answers is read as it comes.
// biome-ignore lint/suspicious/noExplicitAny: tests look into many kinds of answers
type Answer = any;

/** Of everybody who is signed up here. */
export const PASSWORD = 'correct horse';

/** A signed-in person with the cloud client of the application. */
export type Phone = {
  id: string;
  client: SupabaseClient;
  /** The answer of the server function; a refusal is thrown as an error with its code. */
  call: (operation: string, parameters?: object) => Promise<Answer>;
  /** Sends an action as the outbox does. */
  send: (action: StoreAction, operationId?: string) => Promise<Answer>;
};

export type TestServer = {
  url: string;
  /** Somebody who has just signed up and said their name. */
  newPhone: (nickname: string) => Promise<Phone>;
  /** Another phone of the same person. */
  anotherPhone: (phone: Phone) => Promise<Phone>;
  /** Two people with a pair: the first has invited the second. */
  newPair: () => Promise<[Phone, Phone]>;
  log: string[];
  /** On the same address and data, and with nothing in its memory. */
  restart: () => Promise<void>;
  close: () => Promise<void>;
};

/** A whole server of its own, with an empty database. Start one for a file of tests. */
export async function startTestServer(settings: Partial<ServerSettings> = {}): Promise<TestServer> {
  const dataFolder = await newDataFolder();
  const database = process.env.DATABASE_URL ? await ownDatabase(process.env.DATABASE_URL) : undefined;
  const log: string[] = [];
  const start = (own: Partial<ServerSettings> = {}) =>
    startServer(
      {
        port: 0,
        host: '127.0.0.1',
        dataFolder,
        databaseUrl: database?.address,
        listensAfter: 20,
        log: (text) => log.push(text),
        ...settings,
        ...own,
      },
      { app: new Hono() },
    );
  let server = await start();
  const phones: Phone[] = [];
  const open = async (nickname: string) => {
    const phone = await newPhone(server.url, log, nickname);
    phones.push(phone);
    return phone;
  };
  return {
    url: server.url,
    log,
    newPhone: open,
    async anotherPhone({ id, client }) {
      const phone = phoneOf(openClient(server.url), id);
      phones.push(phone);
      const { data } = await client.auth.getSession();
      await phone.client.auth.signInWithPassword({
        email: data.session?.user.email ?? '',
        password: PASSWORD,
      });
      return phone;
    },
    newPair: () => newPair(open),
    restart: async () => {
      await server.close();
      server = await start({ port: Number(new URL(server.url).port) });
    },
    close: async () => {
      await server.close();
      await Promise.all(phones.map(({ client }) => hangUp(client)));
      await database?.remove();
      rmSync(dataFolder, { recursive: true });
    },
  };
}

/** @param log what the server has written so far, or goes on writing */
export async function newPhone(
  url: string,
  log: string[],
  nickname: string,
  email = `${crypto.randomUUID()}@example.com`,
): Promise<Phone> {
  const client = openClient(url);
  await client.auth.signInWithOtp({ email });
  const token = await nextMailedCode(log, email);
  await client.auth.verifyOtp({ type: 'email', email, token });
  const { data, error } = await client.auth.updateUser({ password: PASSWORD });
  if (error || !data.user) throw error ?? new Error('Nobody has signed up');
  const phone = phoneOf(client, data.user.id);
  await phone.call('profile', { nickname, timezone: 'Europe/Moscow', setup_step: 'done' });
  return phone;
}

async function nextMailedCode(log: string[], email: string): Promise<string> {
  for (;;) {
    const code = mailedCode(log, email);
    if (code) return code;
    await pause(10);
  }
}

export async function newPair(open: (nickname: string) => Promise<Phone>): Promise<[Phone, Phone]> {
  const [anna, boris] = await Promise.all([open('Анна'), open('Борис')]);
  const { code } = await anna.call('invite_create');
  await boris.call('invite_accept', { code });
  return [anna, boris];
}

/** Each of them does something that leaves no trace. Once two have, they have a common past. */
export async function live(...phones: { send: (action: StoreAction) => Promise<unknown> }[]): Promise<void> {
  for (const phone of phones) {
    for (const on of [true, false]) {
      await phone.send({ type: 'ACTIVITY_FAVORITE_TOGGLE', item: { kind: 'game', id: 'lived' }, on });
    }
  }
}

/** Of one person; several phones may be theirs. */
export function phoneOf(client: SupabaseClient, id: string): Phone {
  const call: Phone['call'] = async (operation, parameters) => {
    const { data, error } = await client.functions.invoke('brenta', { body: { operation, ...parameters } });
    if (!error) return data;
    if (error.context instanceof Response) throw new Error((await error.context.json()).code);
    throw new Error(`No answer: ${error.context?.cause ?? error.context}`);
  };
  return {
    id,
    client,
    call,
    send: (action, operationId = crypto.randomUUID()) => call('action', { operationId, action }),
  };
}

export function openClient(url: string): SupabaseClient {
  return createClient(url, 'sb_publishable_test', {
    auth: { flowType: 'pkce', persistSession: false, autoRefreshToken: false },
    realtime: { transport: WebSocket as unknown as typeof globalThis.WebSocket },
  });
}

/**
 * Ends the connection of a phone, which would go on trying to reach the server. The client's own `disconnect`
 * leaves a timer of ten seconds behind, and the tests don't end before that.
 */
export async function hangUp({ realtime }: SupabaseClient): Promise<void> {
  for (const channel of realtime.getChannels()) channel.teardown();
  const { socketAdapter } = realtime as unknown as { socketAdapter: Connection };
  await new Promise<void>((closed) => socketAdapter.disconnect(closed, undefined, undefined, 0));
}

type Connection = {
  disconnect: (closed: () => void, code?: number, reason?: string, timeout?: number) => void;
};
