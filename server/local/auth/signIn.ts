import { Hono } from 'hono';
import { sessionHasEnded } from '@/server/functions/accounts';
import { Refusal } from '@/server/functions/refusal';
import type { Services } from '@/server/functions/services';
import type { Mailer } from '@/server/local/mail';
import type { Signers } from '@/server/local/signer';
import { codeRoutes } from './codeRoutes';
import type { SignInDesk } from './desk';
import { googleRoutes } from './googleRoutes';
import { openGrants } from './grants';
import { openMailedCodes } from './mailedCodes';
import { malformed, SignInProblem } from './problems';
import { sessionRoutes } from './sessionRoutes';
import { openSessions } from './sessions';
import { openTokens, type TokenHolder } from './tokens';

export type SignInOptions = Pick<Services, 'database' | 'now' | 'log'> &
  Mailer & {
    signers: Signers;
    /** Whether the page that plays Google's sign-in is open. It takes any email address, so no stranger may reach it. */
    google: boolean;
  };

export type SignIn = {
  routes: Hono;
  /**
   * Whose token a request has, or null when the token is missing, wrong or expired. This doesn't check whether the
   * person has signed out since, or deleted their account.
   */
  holderOf: Services['holderOf'];
  /** Whose token this is, or null when it is wrong or expired, or its session has ended. */
  signedIn: (token: string) => Promise<TokenHolder | null>;
  /** Makes a text that signs this person in once. The caller must have checked that it is them. */
  signInToken: (userId: string) => Promise<string>;
};

/** Accounts and sessions, in the form in which the application's cloud client asks for them. */
export async function openSignIn({ signers, google, ...services }: SignInOptions): Promise<SignIn> {
  const { database, now, log } = services;
  await forgetExpired(services);

  const tokens = openTokens(signers('tokens'), now);
  const bearer = (request: Request, options?: { evenExpired: boolean }) => {
    const [, token] = /^Bearer (.+)$/i.exec(request.headers.get('Authorization') ?? '') ?? [];
    return token ? tokens.readAccess(token, options) : null;
  };
  const desk: SignInDesk = {
    database,
    now,
    codes: openMailedCodes(services, signers('codes')),
    grants: openGrants(services),
    sessions: openSessions(services, tokens),
    callerOf: (request) => {
      const holder = bearer(request);
      if (!holder) throw new SignInProblem(401, 'no_authorization', 'This needs a valid access token');
      return holder;
    },
  };

  const routes = new Hono()
    .route('/', codeRoutes(desk))
    .route('/', sessionRoutes(desk))
    .route('/', googleRoutes(desk, google));
  routes.onError((error, c) => {
    const problem = error instanceof Refusal ? malformed(error.message) : error;
    if (problem instanceof SignInProblem) {
      const { status, code, message } = problem;
      return c.json({ code: status, error_code: code, msg: message }, status);
    }
    log(`Signing in failed: ${error.stack}`);
    return c.json({ code: 500, error_code: 'unexpected_failure', msg: 'The server failed' }, 500);
  });

  return {
    routes,
    holderOf: async (request, options) => bearer(request, options),
    signedIn: async (token) => {
      const holder = tokens.readAccess(token);
      return holder && !(await sessionHasEnded(database, holder)) ? holder : null;
    },
    signInToken: (userId) => desk.grants.make(userId, null),
  };
}

/** Deletes what has expired. It has no effect any more, and only takes up room. */
async function forgetExpired({ database, now }: Pick<Services, 'database' | 'now'>) {
  const aDayAgo = now() - 24 * 60 * 60 * 1000;
  await database.query('SELECT forget_old($1)', [now()]);
  await database.query('DELETE FROM mailed_codes WHERE expires_at <= $1', [now()]);
  await database.query('DELETE FROM sign_in_grants WHERE expires_at <= $1', [now()]);
  await database.query('DELETE FROM sign_ups WHERE created_at <= $1', [aDayAgo]);
}
