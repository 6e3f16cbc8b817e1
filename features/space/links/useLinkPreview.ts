import { useEffect, useRef, useState } from 'react';
import type { LinkPreview } from '@/domain/base/common';
import { linkURL } from '@/domain/links/linkPreview';
import { useLatest } from '@/platform/running/useLatest';
import { requestLinkPreview } from './requestLinkPreview';

/** A debounce: a link that is being typed is not fetched at every letter. */
const SETTLING_TIME = 350;

/**
 * The newest preview of a link.
 *
 * @param stored the preview that the caller has stored. If it is "ready" and has a picture, nothing is fetched.
 */
export function useLinkPreview(
  text: string | null | undefined,
  stored?: LinkPreview | null,
): { preview: LinkPreview | undefined; loading: boolean } {
  const link = linkURL(text ?? '');
  const kept = stored && stored.url === link ? stored : undefined;
  const wanted = kept?.preview === 'ready' && kept.imageUri ? undefined : link;
  const [fetched, setFetched] = useState<{ link: string; preview: LinkPreview }>();

  useEffect(() => {
    if (!wanted) return;
    const controller = new AbortController();
    const timer = setTimeout(async () => {
      const preview = await requestLinkPreview(wanted, fetch, controller.signal);
      if (!controller.signal.aborted) setFetched({ link: wanted, preview });
    }, SETTLING_TIME);
    return () => {
      clearTimeout(timer);
      controller.abort();
    };
  }, [wanted]);

  const answer = fetched?.link === link ? fetched?.preview : undefined;
  // Without a connection every page is "unavailable". The stored preview is better than that.
  const lost = answer?.preview !== 'ready' && kept?.preview === 'ready';
  return { preview: lost ? kept : (answer ?? kept), loading: Boolean(wanted) && !answer };
}

const content = (preview: LinkPreview) =>
  JSON.stringify([
    preview.url,
    preview.preview,
    preview.title,
    preview.description || '',
    preview.imageUri || '',
  ]);

/**
 * Hands on a preview that is worth storing: ready, and different from the stored one. It does so once for a link,
 * or two phones that read a page differently would overwrite each other for ever.
 */
export function useKeepPreview(
  preview: LinkPreview | undefined,
  stored: LinkPreview | null | undefined,
  onPreview: ((preview: LinkPreview) => void) | undefined,
): void {
  const keep = useLatest((fresh: LinkPreview) => onPreview?.(fresh));
  const handedOn = useRef<string>(undefined);
  const worthIt =
    onPreview && preview?.preview === 'ready' && (!stored || content(stored) !== content(preview));
  const fresh = worthIt ? preview : undefined;
  useEffect(() => {
    if (!fresh || handedOn.current === fresh.url) return;
    handedOn.current = fresh.url;
    keep(fresh);
  }, [fresh, keep]);
}
