import { rmSync } from 'node:fs';
import { startProxy } from '@/cloud/testing/proxy';
import { startServer } from '@/server/local/server';
import { webFiles } from '@/server/local/webFiles';
import { newDataFolder } from '@/server/testing/newDataFolder';
import { newPhone, type Phone } from '@/server/testing/testServer';

export type BackEnd = {
  url: string;
  /** Somebody who has an account already, and whose phone works without a screen. */
  newAccount: (name: string, email: string) => Promise<Phone>;
  /** The code in the last mail to this address. */
  mailedCode: (email: string) => string;
  /** Puts the server's clock forward. */
  passTime: (milliseconds: number) => void;
  close: () => Promise<void>;
};

/** Starts with nobody in it, and serves the application from this folder. */
export async function startBackEnd(webFolder: string): Promise<BackEnd> {
  const dataFolder = await newDataFolder();
  const log: string[] = [];
  let ahead = 0;
  const { url, close } = await startServer(
    {
      port: 0,
      host: '127.0.0.1',
      dataFolder,
      log: (text) => log.push(text),
      now: () => Date.now() + ahead,
    },
    { app: webFiles(webFolder) },
  );
  return {
    url,
    newAccount: (name, email) => newPhone(url, log, name, email),
    mailedCode(email) {
      const mail = log.findLast((text) => text.includes(`Mail to ${email}:`));
      const code = mail?.match(/\b\d{6}\b/)?.[0];
      if (!code) throw new Error(`Nobody has mailed a code to ${email}.`);
      return code;
    },
    passTime(milliseconds) {
      ahead += milliseconds;
    },
    async close() {
      await close();
      rmSync(dataFolder, { recursive: true });
    },
  };
}

/** A phone's own connection. */
export type Line = {
  url: string;
  /** From now on nothing is answered, though some of it may be done all the same. */
  fail: () => void;
  work: () => void;
  close: () => void;
};

export async function openLine(server: string): Promise<Line> {
  let works = true;
  const { url, cut, close } = await startProxy(server, (path) => {
    if (works || !path.includes('/v1/')) return 'passes';
    // The account service takes a mailed code only once.
    return path.startsWith('/functions/') ? 'loses its answer' : 'is lost';
  });
  return {
    url,
    fail() {
      works = false;
      cut();
    },
    work() {
      works = true;
    },
    close,
  };
}
