import { rmSync } from 'node:fs';
import type { Session } from '@supabase/supabase-js';
import { startProxy } from '@/cloud/testing/proxy';
import type { FunctionSettings, PushNotice } from '@/server/functions/services';
import { startServer } from '@/server/local/server';
import { webFiles } from '@/server/local/webFiles';
import { mailedCode } from '@/server/testing/mailedCode';
import { newDataFolder } from '@/server/testing/newDataFolder';
import { newPhone, openClient, PASSWORD, type Phone } from '@/server/testing/testServer';

export type BackEnd = {
  url: string;
  /** Makes an account, and returns a phone without a screen, by which the journey acts for this person. */
  newAccount: (name: string, email: string) => Promise<Phone>;
  /** Signs in with such an account, for one more phone of the same person. */
  signIn: (email: string) => Promise<Session>;
  /** The notifications that the server has sent to phones, oldest first. */
  pushedNotices: () => Promise<PushNotice[]>;
  /** The code in the last mail to this address. */
  mailedCode: (email: string) => string;
  close: () => Promise<void>;
};

/** Starts a back end without any accounts, which serves the application from this folder. */
export async function startBackEnd(
  webFolder: string,
  functions: Partial<FunctionSettings>,
  log: string[] = [],
): Promise<BackEnd> {
  const dataFolder = await newDataFolder();
  const { url, close } = await startServer(
    {
      port: 0,
      host: '127.0.0.1',
      dataFolder,
      functions: { ...functions, trials: true },
      log: (text) => log.push(text),
      listensAfter: 100,
      // `Date.now` is looked up at each call, since a journey replaces it to move the clock.
      now: () => Date.now(),
    },
    { app: webFiles(webFolder) },
  );
  return {
    url,
    newAccount: (name, email) => newPhone(url, log, name, email),
    async signIn(email) {
      const { data, error } = await openClient(url).auth.signInWithPassword({ email, password: PASSWORD });
      if (error) throw error;
      return data.session;
    },
    pushedNotices: async () => (await (await fetch(`${url}/__brenta/trials/record`)).json()).notices,
    mailedCode(email) {
      const code = mailedCode(log, email);
      if (!code) throw new Error(`Nobody has mailed a code to ${email}.`);
      return code;
    },
    async close() {
      await close();
      rmSync(dataFolder, { recursive: true });
    },
  };
}

/** The connection of a phone to the server. The journey can slow it down and break it. */
export type Line = {
  url: string;
  /** From now on every request takes a second there and a second back. */
  slowDown: () => void;
  /** From now on no request is answered, though the server may carry out some of them. */
  fail: () => void;
  /** From now on nothing gets through but the application's own files, which a phone has anyway. */
  drop: () => void;
  work: () => void;
  close: () => void;
};

/** @param broken called whenever the connection stops working */
export async function openLine(server: string, broken: () => void): Promise<Line> {
  let condition: 'works' | 'is slow' | 'fails' | 'is dropped' = 'works';
  const { url, cut, close } = await startProxy(server, (path) => {
    if (condition === 'is dropped' && /^\/(\w+\/v1|media|__brenta)\//.test(path)) return 'is lost';
    if (condition === 'works' || !path.includes('/v1/')) return 'passes';
    if (condition === 'is slow') return 'is slow';
    // The server carries out a request to its functions, and only the reply is lost. A request to the account service
    // is lost on its way: that service takes a mailed code only once, so a second try would be refused.
    return path.startsWith('/functions/') ? 'loses its answer' : 'is lost';
  });
  const breakOff = (how: typeof condition) => {
    condition = how;
    broken();
    cut();
  };
  return {
    url,
    slowDown() {
      condition = 'is slow';
    },
    fail: () => breakOff('fails'),
    drop: () => breakOff('is dropped'),
    work() {
      condition = 'works';
    },
    close,
  };
}
