import type { Context, MiddlewareHandler } from 'hono';
import { html } from 'hono/html';

type Html = ReturnType<typeof html>;

const loopback = /^(?:localhost|127\.0\.0\.1|\[::1\])(?::\d+)?$/i;
const forwarding = /^(?:forwarded|via|x-forwarded-.+|x-real-ip)$/;

/**
 * Whether the request was made on this computer. That the server listens on the loopback alone doesn't say so: a proxy
 * passes requests of strangers on, and a foreign site can have its own name lead to this machine (DNS rebinding).
 */
export const isFromThisComputer = ({ req }: Context): boolean =>
  loopback.test(req.header('Host') ?? '') && !Object.keys(req.header()).some((name) => forwarding.test(name));

/** CSRF: any site that is open in the browser can send a form here unseen. Browsers tell where it comes from. */
function isFromAnotherSite({ req }: Context): boolean {
  const site = req.header('Sec-Fetch-Site');
  if (site) return site !== 'none' && site !== 'same-origin';
  const origin = req.header('Origin');
  return origin !== undefined && origin !== `http://${req.header('Host')}`;
}

/** Goes before every page that believes whatever is typed there: only the person at this computer gets through. */
export const notForStrangers: MiddlewareHandler = async (c, next) => {
  if (!isFromThisComputer(c)) return c.text('This page answers only at localhost', 403);
  if (c.req.method !== 'GET' && isFromAnotherSite(c)) return c.text('Another site has sent this', 403);
  return next();
};

/** The fields of the form that was sent. A body that is no form has none. */
export const formOf = (c: Context): Promise<Record<string, unknown>> => c.req.parseBody().catch(() => ({}));

/** A page that this server makes itself, such as the one in place of Google's. It looks like the application. */
export function standInPage(title: string, content: Html | Html[]): Html {
  return html`<!doctype html>
<html lang="ru">
  <meta charset="utf-8">
  <meta name="viewport" content="width=device-width">
  <meta name="color-scheme" content="dark">
  <title>${title}</title>
  <style>
    body {
      box-sizing: border-box; min-height: 100vh; margin: 0; padding: 24px; display: grid; place-items: center;
      background: #171516 radial-gradient(circle at 50% 20%, #3a1420, transparent 60%) no-repeat;
      color: #f0e8de; font: 16px/1.5 system-ui, sans-serif;
    }
    main { box-sizing: border-box; width: 100%; max-width: 400px; }
    h1 { margin: 0 0 12px; font: 500 30px/1.2 Georgia, serif; }
    h2 { margin: 40px 0 8px; font: 500 21px/1.3 Georgia, serif; }
    p, li { margin: 0 0 16px; color: #b9a6a6; }
    ul { margin: 0; padding: 0; list-style: none; }
    a { color: #e6bc87; }
    pre { margin: 0; white-space: pre-wrap; font: inherit; }
    b { color: #f0e8de; font-weight: 500; }
    label { display: block; margin: 12px 0 8px; font-size: 14px; }
    input, button { box-sizing: border-box; width: 100%; height: 52px; border-radius: 26px; font: inherit; }
    input { padding: 0 20px; border: 1px solid #493239; background: #211b1e; color: inherit; }
    [role=alert] { margin: 10px 20px 0; color: #ff7a70; font-size: 14px; }
    button { margin-top: 20px; border: 0; background: #d1322e; color: #fff8f2; font-weight: 600; cursor: pointer; }
    :focus-visible { outline: 2px solid #e6bc87; outline-offset: 2px; }
  </style>
  <main>
    <h1>${title}</h1>
    ${content}
  </main>
</html>`;
}
