import type { LinkPreview } from '@/domain/base/common';
import { cutText } from '@/domain/language/cutText';
import { type Attributes, decodeText, findElements, findTags, withoutSpans } from './pageMarkup';

const TITLE_LIMIT = 180;
const DESCRIPTION_LIMIT = 400;
const PAGE_LIMIT = 300_000;

// --- Finding links in a text, and checking addresses

/**
 * A link whose host is longer than any real one: `URL` would take seconds to read it. Control characters may stand before
 * the link, since `URL` skips them.
 */
const LONG_HOST = /^[^/\\?#]*(?::|[/\\]{2})[/\\]*[^/\\?#]{260}/;
/** `URL` skips these characters wherever they stand in a link, so they could hide a long host. */
const OVERLOOKED = /[\t\n\r]/g;

function parsed(link: string, base?: string): URL {
  if (LONG_HOST.test(link.replace(OVERLOOKED, ''))) throw new TypeError('No host is that long');
  return new URL(link, base);
}

/** The address in its normalised form, or nothing when the text is no link that may be opened. */
export function linkURL(text: string, base?: string): string | undefined {
  const link = text.trim();
  if (!link || /\s/.test(link)) return undefined;
  try {
    const url = parsed(!base && /^www\./i.test(link) ? `https://${link}` : link, base);
    const open = /^https?:$/.test(url.protocol) && url.hostname && !url.username && !url.password;
    return open ? url.href : undefined;
  } catch {
    return undefined;
  }
}

export function linkHost(url: string): string {
  try {
    return parsed(url).hostname.replace(/^www\./i, '') || url;
  } catch {
    return url;
  }
}

const BRACKETS = [
  ['(', ')'],
  ['[', ']'],
  ['{', '}'],
] as const;

/** Marks that belong to the sentence when a link ends with them. Opening brackets, too: «Смотри: www.example.org((». */
const SENTENCE_MARKS = new Set('.,!?;:…。、»”“’([{');

const count = (text: string, mark: string) => text.split(mark).length - 1;

/**
 * Drops what belongs to the sentence around a link: its marks, and closing brackets that were opened before the link.
 * The brackets are counted only once, since a text may have thousands of them.
 */
function withoutSentenceEnd(run: string): string {
  const brackets = BRACKETS.map(([open, close]) => ({
    open,
    close,
    surplus: count(run, close) - count(run, open),
  }));
  let end = run.length;
  for (; end > 0; end -= 1) {
    const last = run.charAt(end - 1);
    const closed = brackets.find(({ close }) => close === last);
    if (!SENTENCE_MARKS.has(last) && !(closed && closed.surplus > 0)) break;
    if (closed) closed.surplus -= 1;
    const opened = brackets.find(({ open }) => open === last);
    if (opened) opened.surplus += 1;
  }
  return run.slice(0, end);
}

/**
 * A link ends at white space, at quotation marks and at an emoji. The emoji are listed by their code units, since the
 * phone's JavaScript engine knows no character class for them.
 */
const LINK = /(?:https?:\/\/|www\.)(?:(?![\uD83C-\uD83E\u2600-\u27BF\u2B50\u2B55])[^\s<>"'`])*/gi;

/** The links of a text, normalised, each with the place where it begins and ends there. */
export function* findLinks(text: string): Generator<{ url: string; start: number; end: number }> {
  for (const { 0: run, index } of text.matchAll(LINK)) {
    const written = withoutSentenceEnd(run);
    const url = linkURL(written);
    if (url) yield { url, start: index, end: index + written.length };
  }
}

/** The first distinct links of a text, in the order in which they stand there. */
export function extractLinkURLs(text: string, max = 3): string[] {
  const links = new Set<string>();
  if (max <= 0) return [];
  for (const { url } of findLinks(text)) {
    if (links.add(url).size >= max) break;
  }
  return [...links];
}

const IMAGE_DATA = /^data:image\/(?:jpeg|png|webp|gif);base64,[a-z\d+/=\s]+$/i;

/** The address of a picture that may be shown: on the web, or the picture itself as base64. */
export function imageURI(value: string | undefined, base?: string): string | undefined {
  if (!value) return undefined;
  return IMAGE_DATA.test(value) ? value : linkURL(value, base);
}

const CLOUD_FILE = /^brenta-file:remote\/[\w/.-]+$/;
const KEPT_PHOTO = /^file:\/\/\/(?:[^?#]*\/)?brenta-photos\/[^/?#]+$/i;
/** ".." in a path, which leads out of the photo folder. The phone decodes "%2F" and "%2E" before it opens a file. */
const PARENT_FOLDER = /(?:\/|%2f)(?:\.|%2e){2}(?:\/|%2f|$)/i;

/** The address of a note's photo: besides pictures on the web, one in the cloud or one kept on this phone. */
export function notePhotoURI(value: string | undefined): string | undefined {
  if (!value) return undefined;
  if (CLOUD_FILE.test(value)) return value;
  if (KEPT_PHOTO.test(value) && !PARENT_FOLDER.test(value)) return value;
  return imageURI(value);
}

// --- Reading the preview from the HTML of a page

type StructuredData = { title: string; description: string; picture?: string };

type Json = Record<string, unknown>;

const isObject = (value: unknown): value is Json => typeof value === 'object' && value !== null;

const DEPTH_LIMIT = 6;

/** Pages write a picture as its address, as a record that holds the address, or as a list of either. */
function pictureAddress(value: unknown, depth = 0): string | undefined {
  if (typeof value === 'string') return value || undefined;
  if (!isObject(value) || depth > DEPTH_LIMIT) return undefined;
  const places = Array.isArray(value) ? value : [value.contentUrl, value.url, value['@id']];
  for (const place of places) {
    const address = pictureAddress(place, depth + 1);
    if (address) return address;
  }
  return undefined;
}

/** How likely a record describes the page itself and not the site around it. */
function relevance(type: unknown): number {
  const types = [type].flat().filter((one) => typeof one === 'string');
  if (/Product|Article|Recipe|Event|VideoObject|Book|Place/i.test(types.join(' '))) return 2;
  return /Organization|WebSite|Person/i.test(types.join(' ')) ? 0 : 1;
}

function readStructuredData(page: string, url: string): StructuredData {
  let best: StructuredData = { title: '', description: '' };
  let bestScore = -1;

  const walk = (value: unknown, depth: number): void => {
    if (!isObject(value) || depth > DEPTH_LIMIT) return;
    if (Array.isArray(value)) {
      for (const entry of value.slice(0, 30)) walk(entry, depth + 1);
      return;
    }
    const score = relevance(value['@type']);
    const picture = score > bestScore ? pictureAddress(value.image ?? value.thumbnailUrl) : undefined;
    if (imageURI(picture, url)) {
      const text = (member: unknown) => (typeof member === 'string' ? decodeText(member) : '');
      best = { title: text(value.name), description: text(value.description), picture };
      bestScore = score;
    }
    for (const member of ['@graph', 'mainEntity', 'mainEntityOfPage', 'itemListElement', 'item']) {
      walk(value[member], depth + 1);
    }
  };

  for (const script of findElements(page, 'script')) {
    if (script.attributes.get('type')?.toLowerCase() !== 'application/ld+json') continue;
    try {
      walk(JSON.parse(script.content), 0);
    } catch {
      // Pages often carry broken blocks; the others may still serve.
    }
  }
  return best;
}

function readMeta(head: string): Attributes {
  const meta: Attributes = new Map();
  for (const tag of findTags(head, 'meta')) {
    const key = (tag.get('property') || tag.get('name') || tag.get('itemprop') || '').toLowerCase();
    if (key && !meta.has(key)) meta.set(key, tag.get('content') ?? '');
  }
  return meta;
}

const TITLE_KEYS = ['og:title', 'twitter:title', 'name'];
const DESCRIPTION_KEYS = ['og:description', 'twitter:description', 'description'];
const IMAGE_KEYS = [
  'og:image:secure_url',
  'og:image',
  'og:image:url',
  'twitter:image',
  'twitter:image:src',
  'image',
];

/** Whether a text was decoded in the right way. If not, U+FFFD stands in the place of letters. */
const readable = (text: string | undefined) => Boolean(text) && !text?.includes('\uFFFD');

const isImageLink = (link: Attributes) => link.get('rel')?.toLowerCase().split(' ').includes('image_src');

export function parseLinkPreview(html: string, url: string): LinkPreview {
  const page = withoutSpans(html.slice(0, PAGE_LIMIT), '<!--', '-->');
  const headEnd = page.search(/<\/head\s*>/i);
  const head = headEnd < 0 ? page : page.slice(0, headEnd);
  const meta = readMeta(head);
  const data = readStructuredData(page, url);
  const values = (keys: string[]) => keys.map((key) => meta.get(key));

  const titles = [
    ...values(TITLE_KEYS),
    data.title,
    decodeText(findElements(head, 'title')[0]?.content ?? ''),
  ];
  const title = cutText(titles.find(readable) ?? '', TITLE_LIMIT);
  const descriptions = [...values(DESCRIPTION_KEYS), data.description];
  const description = cutText(descriptions.find(readable) ?? '', DESCRIPTION_LIMIT);

  const base = linkURL(findTags(head, 'base')[0]?.get('href') ?? '', url) ?? url;
  const pictures = [
    ...values(IMAGE_KEYS),
    data.picture,
    findTags(head, 'link').find(isImageLink)?.get('href'),
  ];
  const imageUri = pictures.map((picture) => imageURI(picture, base)).find(Boolean);

  return {
    url,
    title: title || linkHost(url),
    ...(description && { description }),
    ...(imageUri && { imageUri }),
    preview: title || imageUri ? 'ready' : 'unavailable',
  };
}

// --- Loading a page from the web

/** As much of `fetch` as loading a preview takes. The back end hands in one that reaches public hosts only. */
export type HttpGet = (
  url: string,
  options: { headers: Record<string, string>; credentials: 'omit'; signal: AbortSignal },
) => Promise<{
  ok: boolean;
  url: string;
  headers: { get(name: string): string | null };
  text(): Promise<string>;
}>;

const PAGE_WAIT = 5_000;
const OWN_SERVER_WAIT = 8_000;
/** In bytes. If `content-length` is more, the page gets no preview, since `text()` would load all of it. */
const BODY_LIMIT = 5_000_000;

function unavailable(url: string): LinkPreview {
  return { url, title: linkHost(url), preview: 'unavailable' };
}

function pictureOnly(url: string, imageUri: string): LinkPreview {
  return { url, title: linkHost(url), imageUri, preview: 'ready' };
}

/** Gives nothing when the work fails, takes too long or is no longer wanted. */
async function attempt<T>(
  wait: number,
  callerSignal: AbortSignal | undefined,
  work: (signal: AbortSignal) => Promise<T>,
): Promise<T | undefined> {
  if (callerSignal?.aborted) return undefined;
  const controller = new AbortController();
  const abort = () => controller.abort();
  const timer = setTimeout(abort, wait);
  callerSignal?.addEventListener('abort', abort);
  try {
    const aborted = new Promise<undefined>((resolve) => {
      controller.signal.addEventListener('abort', () => resolve(undefined));
    });
    return await Promise.race([work(controller.signal), aborted]);
  } catch {
    return undefined;
  } finally {
    clearTimeout(timer);
    callerSignal?.removeEventListener('abort', abort);
    // Stops the rest of a picture or an overlong page, which nobody reads.
    abort();
  }
}

/** Loads a page and reads its preview. Never fails: a page that cannot be had is "unavailable". */
export async function loadLinkPreview(
  url: string,
  httpGet: HttpGet = fetch,
  signal?: AbortSignal,
): Promise<LinkPreview> {
  const preview = await attempt(PAGE_WAIT, signal, async (abortSignal) => {
    const response = await httpGet(url, {
      headers: { Accept: 'text/html' },
      credentials: 'omit',
      signal: abortSignal,
    });
    if (!response.ok) return undefined;
    const finalUrl = linkURL(response.url) ?? url;
    const type = response.headers.get('content-type') ?? '';
    if (/^image\/(?:jpeg|png|webp|gif|avif)(?:;|$)/i.test(type)) return pictureOnly(url, finalUrl);
    if (!/text\/html|application\/xhtml\+xml/i.test(type)) return undefined;
    if (Number(response.headers.get('content-length')) > BODY_LIMIT) return undefined;
    return { ...parseLinkPreview(await response.text(), finalUrl), url };
  });
  return preview ?? unavailable(url);
}

/**
 * As `loadLinkPreview`, for the browser. It may not read the pages of other sites, so the application's own server does
 * it.
 */
export async function loadWebLinkPreview(
  url: string,
  httpGet: HttpGet = fetch,
  signal?: AbortSignal,
): Promise<LinkPreview> {
  const preview = await attempt(OWN_SERVER_WAIT, signal, async (abortSignal) => {
    const response = await httpGet(`/__brenta/link-preview?url=${encodeURIComponent(url)}`, {
      headers: { Accept: 'application/json' },
      credentials: 'omit',
      signal: abortSignal,
    });
    if (!response.ok) return undefined;
    return readServerReply(url, JSON.parse(await response.text()));
  });
  return preview ?? unavailable(url);
}

function readServerReply(url: string, reply: unknown): LinkPreview | undefined {
  if (!isObject(reply)) return undefined;
  const text = (key: string) => (typeof reply[key] === 'string' ? reply[key] : '');
  const imageUri = imageURI(text('imageUri'));
  if (reply.preview === 'ready' && typeof reply.title === 'string') {
    const description = cutText(text('description'), DESCRIPTION_LIMIT);
    return {
      url,
      title: cutText(reply.title, TITLE_LIMIT) || linkHost(url),
      ...(description && { description }),
      ...(imageUri && { imageUri }),
      preview: 'ready',
    };
  }
  if (imageUri) return pictureOnly(url, imageUri);
  if (!text('html')) return undefined;
  return { ...parseLinkPreview(text('html'), linkURL(text('url')) ?? url), url };
}
