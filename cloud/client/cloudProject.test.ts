import { isCloudConfigured, serverAddress, sessionKey } from './cloudProject';

const project = {
  address: 'https://abc.supabase.co/',
  key: 'sb_publishable_Ab-1_',
  server: 'http://10.0.2.2:8787/',
};

test('only the address and key of a hosted project count as a cloud', () => {
  expect(isCloudConfigured(project)).toBe(true);
  expect(isCloudConfigured({ ...project, address: 'HTTPS://A.B-1.Supabase.co' })).toBe(true);
  for (const address of ['', 'http://localhost:8787', 'https://supabase.co', 'https://abc.supabase.co/x']) {
    expect(isCloudConfigured({ ...project, address })).toBe(false);
    expect(sessionKey({ ...project, address })).toBe('');
  }
  for (const key of ['', 'sb_publishable_', 'SB_publishable_a', 'sb_secret_a', 'sb_publishable_a b']) {
    expect(isCloudConfigured({ ...project, key })).toBe(false);
  }
});

test('requests and sockets go to the server that stands in, and nothing else does', () => {
  expect(serverAddress(project, 'https://abc.supabase.co/auth/v1/token?a=1')).toBe(
    'http://10.0.2.2:8787/auth/v1/token?a=1',
  );
  expect(serverAddress(project, 'wss://abc.supabase.co/realtime/v1/websocket')).toBe(
    'ws://10.0.2.2:8787/realtime/v1/websocket',
  );
  const elsewhere = 'https://example.com/?from=https://abc.supabase.co/';
  expect(serverAddress(project, elsewhere)).toBe(elsewhere);
});
