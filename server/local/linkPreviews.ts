import { Hono } from 'hono';
import { type HttpGet, linkURL, loadLinkPreview } from '@/domain/links/linkPreview';
import { publicPages } from './publicPages';

/** Browsers may not read the pages of other sites, so this server reads them for the web application. */
export function linkPreviews(httpGet: HttpGet = publicPages()): Hono {
  const routes = new Hono();
  routes.get('/link-preview', async (c) => {
    const url = linkURL(c.req.query('url') ?? '');
    if (!url) return c.json({ code: 'INVALID_REQUEST' }, 400);
    return c.json(await loadLinkPreview(url, httpGet, c.req.raw.signal));
  });
  return routes;
}
