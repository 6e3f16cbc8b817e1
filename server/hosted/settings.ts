export type Environment = Record<string, string | undefined>;

/**
 * A setting is missing or wrong. The message is one sentence for the operator, and never contains the setting's value.
 */
export class MissingSetting extends Error {}

/** The project at the hosted service (Supabase) in which the server functions run. */
export type Project = {
  address: string;
  /** Where phones reach it, which may be a proxy. */
  publicAddress: string;
  databaseUrl: string;
  databaseCertificate: string;
  secretKey: string;
  keySet: { keys: object[] };
};

export type Bot = { bot: string; token: string; webhookSecret: string; api: string; webAddress?: string };

export type PushService = { address: string; accessToken?: string };

/** The settings without the spaces and line ends that get in when somebody pastes a value. */
export const asMeant = (env: Environment): Environment =>
  Object.fromEntries(Object.entries(env).map(([name, value]) => [name, value?.trim()]));

/**
 * Reads a setting that the functions can do without. When it is wrong, it counts as not set, and all else works.
 *
 * @param slips gets a sentence about what is wrong. It is logged, and the operator sees it in the answer of `/clock`
 */
export function orWithout<Value>(slips: string[], read: () => Value): Value | undefined {
  try {
    return read();
  } catch (error) {
    if (!(error instanceof MissingSetting)) throw error;
    slips.push(error.message);
    return undefined;
  }
}

function needed(env: Environment, name: string, meaning: string): string {
  const value = env[name];
  if (!value) throw new MissingSetting(`The setting ${name} is missing: it is ${meaning}.`);
  return value;
}

/** An address that somebody has typed, if it is one. Paths are added to it, so it may not end with a slash. */
function typedAddress(env: Environment, name: string, slips: string[]): string | undefined {
  const value = env[name];
  if (!value) return undefined;
  if (URL.canParse(value) && /^https?:/i.test(value)) return value.replace(/\/$/, '');
  slips.push(`The setting ${name} is no address: it begins with https://.`);
  return undefined;
}

/**
 * The database's address, if it is one. It is checked here because the driver would write a wrong one into the log,
 * with its password.
 */
function databaseAddress({ DATABASE_URL: value }: Environment, slips: string[]): string | undefined {
  // Many wrong texts can be parsed as an address too, but no user name is found in them.
  if (!value || (URL.canParse(value) && new URL(value).username)) return value;
  slips.push(
    'The setting DATABASE_URL is no address: it begins with postgresql://, and in its password # has to be written as %23, / as %2F and ? as %3F.',
  );
  return undefined;
}

export function readProject(env: Environment, slips: string[]): Project {
  const provided = (name: string) => needed(env, name, 'one of those that the hosted service provides');
  const [secretKey] = Object.values<string>(JSON.parse(provided('SUPABASE_SECRET_KEYS')));
  if (!secretKey) throw new MissingSetting('The project has no secret key: make one among its API keys.');
  const published = JSON.parse(provided('SUPABASE_JWKS'));
  const keys = Array.isArray(published) ? published : published.keys;
  if (!keys?.length) {
    throw new MissingSetting('The project publishes no key to check tokens with: give it a JWT signing key.');
  }
  return {
    address: provided('SUPABASE_URL'),
    publicAddress: typedAddress(env, 'CLOUD_SERVER', slips) ?? provided('SUPABASE_URL'),
    databaseUrl: databaseAddress(env, slips) || provided('SUPABASE_DB_URL'),
    databaseCertificate: needed(
      env,
      'DATABASE_CERTIFICATE',
      "the root certificate that the project's database settings offer for download",
    ),
    secretKey,
    keySet: { keys },
  };
}

export const readClockSecret = (env: Environment): string =>
  needed(env, 'CLOCK_SECRET', 'the random text with which the database calls when work is due');

export const readPushService = (env: Environment, slips: string[]): PushService => ({
  address: typedAddress(env, 'PUSH_ADDRESS', slips) ?? 'https://exp.host/--/api/v2/push/send',
  accessToken: env.PUSH_ACCESS_TOKEN,
});

/** The Telegram bot, or undefined when it has neither a name nor a token. With only one of them, this throws. */
export function readBot(env: Environment, slips: string[]): Bot | undefined {
  if (!env.TELEGRAM_BOT && !env.TELEGRAM_TOKEN) return undefined;
  return {
    bot: needed(env, 'TELEGRAM_BOT', 'the name of the bot').replace(/^.*[@/](?=\w)|\/$/g, ''),
    token: needed(env, 'TELEGRAM_TOKEN', 'the token of the bot'),
    webhookSecret: needed(env, 'TELEGRAM_WEBHOOK_SECRET', 'the random text with which Telegram calls'),
    api: typedAddress(env, 'TELEGRAM_ADDRESS', slips) ?? 'https://api.telegram.org',
    webAddress: typedAddress(env, 'WEB_ADDRESS', slips),
  };
}
