import { cors } from 'hono/cors';

/** Lets pages of any address call. That opens nothing: who asks is told by a token, never by a cookie. */
export const anywhere = cors({
  origin: '*',
  allowHeaders: [
    'authorization',
    'apikey',
    'cache-control',
    'content-type',
    'x-client-info',
    'x-supabase-api-version',
  ],
  exposeHeaders: ['x-server-time'],
  maxAge: 86_400,
});
