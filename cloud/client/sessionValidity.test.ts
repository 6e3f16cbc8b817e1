import type { Session } from '@supabase/supabase-js';
import { session } from '@/cloud/testing/cloudDevice';
import { persistedSession, restoreAccountSession, type SessionRestore } from './sessionValidity';

const stored = session('anna', 'stored') as Session;
const checked = session('anna', 'checked') as Session;
const result = (found: Session | null, error: unknown = null) => ({ data: { session: found }, error });
const dead = { code: 'session_expired' };
const offline = { name: 'AuthRetryableFetchError', status: 0 };

/** What happened, in order. */
async function restore(changes: Partial<SessionRestore>) {
  const events: string[] = [];
  await restoreAccountSession({
    read: async () => stored,
    resolve: async () => result(checked),
    apply: (found) => events.push(found?.access_token ?? 'signed out'),
    expired: () => events.push('expired'),
    pending: () => events.push('pending'),
    active: () => true,
    ...changes,
  });
  return events;
}

test.each<[string, Partial<SessionRestore>, string[]]>([
  ['the copy first, then what was checked', {}, ['stored', 'checked']],
  ['offline, the copy stays', { resolve: async () => result(null, offline) }, ['stored', 'pending']],
  ['no answer in time', { resolve: () => Promise.reject(new Error('AUTH_TIMEOUT')) }, ['stored', 'pending']],
  ['a dead session', { resolve: async () => result(null, dead) }, ['stored', 'expired', 'signed out']],
  ['a dead session, thrown', { resolve: () => Promise.reject(dead) }, ['stored', 'expired', 'signed out']],
  ['nobody signed in', { read: async () => undefined, resolve: async () => result(null) }, ['signed out']],
  ['an unreadable copy', { read: () => Promise.reject(new Error('locked')) }, ['pending', 'checked']],
  ['nobody wants it any more', { active: () => false }, []],
])('%s', async (_what, changes, events) => {
  expect(await restore(changes)).toEqual(events);
});

test('a sign-in that happens during the restore wins', async () => {
  let active = true;
  const resolve = async () => {
    active = false;
    return result(null, dead);
  };
  expect(await restore({ resolve, active: () => active })).toEqual(['stored']);
});

test('a stored session without everything it needs is none', () => {
  const { refresh_token: _token, ...incomplete } = stored;
  for (const broken of [incomplete, { ...stored, access_token: '' }, { ...stored, user: {} }, [], 'text']) {
    expect(persistedSession(JSON.stringify(broken))).toBeUndefined();
  }
  for (const text of [null, undefined, '', '{']) expect(persistedSession(text)).toBeUndefined();
  expect(persistedSession(JSON.stringify(stored))).toEqual(stored);
});
