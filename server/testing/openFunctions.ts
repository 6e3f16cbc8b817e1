import { rmSync } from 'node:fs';
import { join } from 'node:path';
import type { PairState } from '@/domain/records/pairState';
import { brenta } from '@/server/functions/brenta';
import type { Services } from '@/server/functions/services';
import { openDatabase } from '@/server/local/database';
import { newDataFolder } from './newDataFolder';
import type { Phone } from './testServer';

/** Somebody who asks the functions directly. */
export type Person = Omit<Phone, 'client'> & {
  state: () => Promise<PairState>;
  /** Leaves the pair or deletes the account, as somebody does who has just read what would follow. */
  act: (action: 'leave' | 'delete', requestId?: string) => Promise<void>;
};

export type Functions = Awaited<ReturnType<typeof openFunctions>>;

/**
 * The functions without a server around them, for tests that look into the database or reach into the services. Each
 * `database` object is an instance with a memory of its own, so `{ ...database }` is another one.
 */
export async function openFunctions() {
  const folder = await newDataFolder();
  const database = await openDatabase(join(folder, 'database'));
  const log: string[] = [];
  const services = {
    database,
    now: Date.now,
    log: (text: string) => log.push(text),
    push: async () => {},
    settings: { aiSelections: false, trials: true },
    holderOf: async (request: Request) => {
      const id = request.headers.get('Authorization') ?? '';
      return { id, sessionId: id };
    },
    media: { save: async () => {}, address: (path: string) => path, remove: async () => {} },
  } as unknown as Services;

  /** @param own what is different for the instance that answers this phone of theirs */
  function personOf(id: string, own: Partial<Services> = {}): Person {
    const call: Person['call'] = async (operation, parameters) => {
      const body = JSON.stringify({ operation, ...parameters });
      const request = new Request('http://x', { method: 'POST', headers: { Authorization: id }, body });
      const answer = await brenta(request, { ...services, ...own });
      const content = await answer.json();
      if (!answer.ok) throw new Error(`${answer.status} ${content.code}`);
      return content;
    };
    return {
      id,
      call,
      send: (action, operationId = crypto.randomUUID()) => call('action', { operationId, action }),
      state: async () => (await call('bootstrap')).state,
      async act(action, requestId = crypto.randomUUID()) {
        const word = action === 'leave' ? 'покинуть' : 'удалить';
        const request = { ...(await call('account_action_preview')), action, word, requestId };
        await call('account_action', request).catch((error) => {
          throw Object.assign(error, { request });
        });
      },
    };
  }

  async function come(nickname: string): Promise<Person> {
    const id = crypto.randomUUID();
    await database.query('INSERT INTO users (id, email, created_at) VALUES ($1, $2, 0)', [id, id]);
    await database.query('INSERT INTO sessions (id, user_id, created_at) VALUES ($1, $2, 0)', [id, id]);
    const person = personOf(id);
    await person.call('profile', { nickname, timezone: 'Europe/Moscow', setup_step: 'done' });
    return person;
  }

  return {
    database,
    services,
    log,
    personOf,
    come,
    async newPair(): Promise<[Person, Person]> {
      const pair: [Person, Person] = [await come('Анна'), await come('Борис')];
      await pair[1].call('invite_accept', await pair[0].call('invite_create'));
      return pair;
    },
    close: async () => {
      await database.close();
      rmSync(folder, { recursive: true });
    },
  };
}
