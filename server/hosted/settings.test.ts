import { asMeant, type Environment, readBot, readProject, readPushService } from './settings';

const env: Environment = {
  SUPABASE_URL: 'https://ref.supabase.co',
  SUPABASE_DB_URL: 'postgresql://postgres:secret@db.example.com:5432/postgres',
  SUPABASE_SECRET_KEYS: '{"default":"key"}',
  SUPABASE_JWKS: '{"keys":[{}]}',
  DATABASE_CERTIFICATE: 'certificate',
  TELEGRAM_BOT: '@kerno_bot',
  TELEGRAM_TOKEN: 'token',
  TELEGRAM_WEBHOOK_SECRET: 'webhook',
};

test('addresses may end with a slash, and the name of the bot begin with "@"', () => {
  const typed = { ...env, CLOUD_SERVER: 'https://cloud.example.com/', WEB_ADDRESS: 'https://example.com/' };
  expect(readProject(typed, []).publicAddress).toBe('https://cloud.example.com');
  expect(readBot(typed, [])).toMatchObject({ bot: 'kerno_bot', webAddress: 'https://example.com' });
  for (const link of ['https://t.me/kerno_bot', 'https://t.me/kerno_bot/']) {
    expect(readBot({ ...env, TELEGRAM_BOT: link }, [])?.bot).toBe('kerno_bot');
  }
});

test('what was pasted along with a setting is no part of it', () => {
  const { DATABASE_URL, CLOUD_SERVER, AI_WRITER_LIMIT } = asMeant({
    DATABASE_URL: 'postgresql://postgres:secret@db.example.com:6543/postgres\n',
    CLOUD_SERVER: ' https://cloud.example.com ',
    AI_WRITER_LIMIT: ' ',
  });
  expect([DATABASE_URL, CLOUD_SERVER, AI_WRITER_LIMIT]).toEqual([
    'postgresql://postgres:secret@db.example.com:6543/postgres',
    'https://cloud.example.com',
    '',
  ]);
});

test.each([
  ['DATABASE_URL', 'postgresql://postgres:se#cret@db.example.com:6543/postgres'],
  ['DATABASE_URL', 'postgresql://postgres:se/cret@db.example.com:6543/postgres'],
  ['DATABASE_URL', 'postgresql://postgres:7#cret@db.example.com:6543/postgres'],
  ['DATABASE_URL', 'postgres.ref:secret@db.example.com:6543/postgres'],
  ['CLOUD_SERVER', 'cloud.example.com'],
  ['PUSH_ADDRESS', 'push.example.com'],
  ['WEB_ADDRESS', 'example.com'],
  ['TELEGRAM_ADDRESS', "'https://telegram.example.com'"],
])('a wrong %s is named and not shown, and everything goes on without it', (name, value) => {
  const read = (given: Environment, slips: string[]) => [
    readProject(given, slips),
    readPushService(given, slips),
    readBot(given, slips),
  ];
  const slips: string[] = [];
  expect(read({ ...env, [name]: value }, slips)).toEqual(read(env, []));
  expect(slips).toEqual([expect.stringMatching(`The setting ${name} is no address`)]);
  expect(slips.join()).not.toMatch(/cret|example/);
});
