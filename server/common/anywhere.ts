import { cors } from 'hono/cors';

/** CORS: any page may call. That opens nothing, since callers are known by a token and never by a cookie. */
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
