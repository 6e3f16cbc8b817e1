import { resolve } from 'node:path';
import { readAiWriter } from '@/server/common/aiWriter';
import type { FunctionSettings } from '@/server/functions/services';
import { Problem } from './problem';

export type ServerSettings = {
  port: number;
  host: string;
  dataFolder: string;
  /** A PostgreSQL server in place of the embedded one. */
  databaseUrl?: string;
  functions?: Partial<FunctionSettings>;
  /** Where the server writes what happens, mails included. */
  log?: (text: string) => void;
  /** Milliseconds until a phone that joins a realtime channel hears of changes. This imitates the hosted service. */
  listensAfter?: number;
  /** Answers the time in milliseconds since 1970. Tests give their own function, to let time pass. */
  now?: () => number;
};

/** The server's own settings. Each has a default that works on a developer's machine. */
export function readServerSettings(env: NodeJS.ProcessEnv = process.env): ServerSettings {
  const port = Number(env.PORT || 8787);
  if (!Number.isInteger(port) || port < 0 || port > 65535) {
    throw new Problem(`PORT is "${env.PORT}", but a port is a whole number up to 65535.`);
  }
  return {
    port,
    // Only this machine, unless asked: a server for trying things out is not made for strangers.
    host: env.HOST || '127.0.0.1',
    dataFolder: resolve(env.DATA_FOLDER || '.data'),
    databaseUrl: env.DATABASE_URL || undefined,
    functions: {
      // By default, selections of cards are made from our own templates, and nothing leaves this machine. An AI service
      // (`AI_WRITER`) reads what a pair has shared, so then selections are off unless they are turned on.
      aiSelections: env.AI_WRITER ? env.AI_SELECTIONS === '1' : env.AI_SELECTIONS !== '0',
      aiExplanations: env.AI_EXPLANATIONS === '1',
      aiWriter: readAiWriter(env, Problem),
      trials: env.TRIALS === '1',
    },
  };
}
