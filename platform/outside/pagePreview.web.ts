import { loadWebLinkPreview } from '@/domain/links/linkPreview';

/** A browser may not read the pages of other sites: it asks the server that it came from. */
export const loadPagePreview = loadWebLinkPreview;
