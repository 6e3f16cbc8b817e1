import WebSocket from 'ws';
import { chunkedStorage } from '@/cloud/client/chunkedStorage';
import { openCloud } from '@/cloud/client/cloudClient';
import type { FirstScreen } from '@/cloud/client/firstScreen';
import type { KeyValueStore } from '@/platform/storage/storageTypes';
import { memoryStorage } from '@/platform/testing/memoryStorage';

const address = 'https://brenta-test.supabase.co';

export type TestSession = { user: { id: string }; access_token: string; refresh_token: string };

/** The session of a user as the auth service hands it out, good for another hour. */
export function session(userId: string, token = `token-of-${userId}`) {
  return {
    access_token: token,
    refresh_token: `refresh-${token}`,
    token_type: 'bearer',
    expires_in: 3600,
    expires_at: Math.floor(Date.now() / 1000) + 3600,
    user: { id: userId, aud: 'authenticated', app_metadata: {}, user_metadata: {}, created_at: '' },
  };
}

/** A device that talks to a server, signed in already when there is a session. Windows of a browser share a storage. */
export async function cloudDevice(
  server: string,
  signedIn?: TestSession,
  secureStorage: KeyValueStore = memoryStorage(),
  firstScreen?: FirstScreen,
) {
  const stored = chunkedStorage(secureStorage);
  if (signedIn) await stored.setItem('sb-brenta-test-auth-token', JSON.stringify(signedIn));
  const project = { address, key: 'sb_publishable_test', server };
  return openCloud({
    project,
    secureStorage,
    firstScreen,
    watchLifecycle: () => () => {},
    WebSocket: WebSocket as unknown as Parameters<typeof openCloud>[0]['WebSocket'],
  });
}
