import { uptime } from '@/domain/base/clocks';
import type { LinkPreview } from '@/domain/base/common';
import { type HttpGet, linkHost, linkURL } from '@/domain/links/linkPreview';

const READY_FOR = 600_000;
/** A failure is remembered for a shorter time, since the page may only have been out of reach for a moment. */
const UNAVAILABLE_FOR = 20_000;
const REMEMBERED_LINKS = 100;

type Entry = {
  /** Until when `promise` is used again. Infinite while the request is under way, so that all callers share it. */
  until: number;
  promise: Promise<LinkPreview>;
};

const fallback = (url: string): LinkPreview => ({ url, title: linkHost(url), preview: 'unavailable' });

/** Puts a cache in front of `load`. The function that it returns never rejects. */
export function createPreviewLoader(
  load: (link: string, httpGet: HttpGet) => Promise<LinkPreview>,
  clock: () => number = uptime,
) {
  const entries = new Map<string, Entry>();

  function request(link: string, httpGet: HttpGet): Promise<LinkPreview> {
    const known = entries.get(link);
    if (known && known.until > clock()) return known.promise;

    const entry: Entry = {
      until: Infinity,
      promise: Promise.resolve()
        .then(() => load(link, httpGet))
        .catch(() => fallback(link))
        .then((preview) => {
          entry.until = clock() + (preview.preview === 'ready' ? READY_FOR : UNAVAILABLE_FOR);
          return preview;
        }),
    };
    entries.set(link, entry);
    const [oldest] = entries.keys();
    if (oldest && entries.size > REMEMBERED_LINKS) entries.delete(oldest);
    return entry.promise;
  }

  /** If `signal` aborts, only this caller stops waiting. The request goes on, for other callers and for the cache. */
  return function loader(text: string, httpGet: HttpGet = fetch, signal?: AbortSignal): Promise<LinkPreview> {
    const link = linkURL(text);
    if (!link) return Promise.resolve({ url: text, title: text, preview: 'unavailable' });
    if (signal?.aborted) return Promise.resolve(fallback(link));
    const shared = request(link, httpGet);
    if (!signal) return shared;
    return new Promise((resolve) => {
      const giveUp = () => resolve(fallback(link));
      signal.addEventListener('abort', giveUp, { once: true });
      void shared.then((preview) => {
        signal.removeEventListener('abort', giveUp);
        resolve(preview);
      });
    });
  };
}
