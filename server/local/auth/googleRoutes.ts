import { type Context, Hono } from 'hono';
import { bodyLimit } from 'hono/body-limit';
import { formOf, isFromThisComputer, notForStrangers } from '@/server/local/standInPage';
import type { SignInDesk } from './desk';
import { readEmail } from './fields';
import { googleForm, googleOff } from './googlePage';
import { malformed } from './problems';
import { admit } from './users';

const PHONE_ADDRESS = 'brenta://auth/callback';
const WEB_PATH = '/auth/callback';

/**
 * Stands in for signing in with Google: a page asks for an address and sends the person back with a code. With
 * `open` false the page only says why it can't.
 */
export function googleRoutes({ database, now, grants }: SignInDesk, open: boolean): Hono {
  const routes = new Hono();

  routes.get('/authorize', (c) => {
    readRequest(c);
    return open && isFromThisComputer(c) ? c.html(googleForm()) : c.html(googleOff, 403);
  });

  routes.post('/authorize', notForStrangers, bodyLimit({ maxSize: 16 * 1024 }), async (c) => {
    const { back, challenge } = readRequest(c);
    if (!open) return c.html(googleOff, 403);
    const typed = String((await formOf(c)).email ?? '');
    const email = readEmail(typed);
    if (!email) return c.html(googleForm(typed), 400);

    const userId = await admit(database, { email, provider: 'google', now: now() });
    back.searchParams.set('code', await grants.make(userId, challenge));
    return c.redirect(back.href, 303);
  });

  return routes;
}

function readRequest(c: Context) {
  const { provider, redirect_to: address = '', code_challenge: challenge = '', ...rest } = c.req.query();
  if (provider !== 'google') throw malformed('Unsupported provider: the provider is not enabled');
  // Without a hashed challenge, whoever sees the address with the code could use it.
  if (!/^[\w-]{43}$/.test(challenge) || rest.code_challenge_method !== 's256')
    throw malformed('A hashed challenge is missing');
  const back = URL.canParse(address) ? new URL(address) : null;
  if (!back || !isOurs(back, c.req.header('Host'))) throw malformed('The way back leads to strangers');
  return { back, challenge };
}

/** Whether an address leads to the application on a phone, or to the web application on this very server. */
function isOurs({ protocol, host, pathname }: URL, ownHost: string | undefined): boolean {
  if (protocol === 'http:' || protocol === 'https:') return host === ownHost && pathname === WEB_PATH;
  return `${protocol}//${host}${pathname}` === PHONE_ADDRESS;
}
