import type { Caller } from '@/server/functions/services';
import type { Signer } from '@/server/local/signer';

/** Seconds for which an access token is good. */
export const ACCESS_LIFETIME = 60 * 60;

export type TokenHolder = Caller & {
  /** Seconds since 1970. */
  expiresAt: number;
};

/** What a refresh token says. The server doesn't store these tokens, but only how many a session has had. */
export type RefreshToken = { sessionId: string; number: number };

export type Tokens = ReturnType<typeof openTokens>;

/** Signed JSON Web Tokens (HS256). Access and refresh tokens differ in `aud`, so that neither passes for the other. */
export function openTokens({ sign, isSigned }: Signer, now: () => number) {
  const header = encode({ alg: 'HS256', typ: 'JWT' });

  const write = (claims: object) => {
    const content = `${header}.${encode(claims)}`;
    return `${content}.${sign(content)}`;
  };
  const read = (token: string, audience: string) => {
    const [, content = '', signature = ''] = /^([^.]+\.[^.]+)\.([^.]+)$/.exec(token) ?? [];
    if (!isSigned(content, signature)) return null;
    const claims = JSON.parse(Buffer.from(content.split('.')[1] ?? '', 'base64url').toString());
    return claims.aud === audience ? claims : null;
  };

  return {
    access: ({ id, sessionId, expiresAt }: TokenHolder) =>
      write({ aud: 'authenticated', sub: id, session_id: sessionId, exp: expiresAt }),

    /** Whose token it is, or null when this server hasn't signed it or it has expired. */
    readAccess: (token: string, { evenExpired } = { evenExpired: false }): TokenHolder | null => {
      const claims = read(token, 'authenticated');
      if (!claims || (!evenExpired && claims.exp * 1000 <= now())) return null;
      return { id: claims.sub, sessionId: claims.session_id, expiresAt: claims.exp };
    },

    refresh: ({ sessionId, number }: RefreshToken) => write({ aud: 'refresh', sub: sessionId, number }),

    readRefresh: (token: string): RefreshToken | null => {
      const claims = read(token, 'refresh');
      return claims && { sessionId: claims.sub, number: claims.number };
    },
  };
}

const encode = (value: object) => Buffer.from(JSON.stringify(value)).toString('base64url');
