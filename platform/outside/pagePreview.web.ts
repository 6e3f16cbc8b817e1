import { loadWebLinkPreview } from '@/domain/links/linkPreview';

/** A browser may not read the pages of other sites, so the application's own server reads them. */
export const loadPagePreview = loadWebLinkPreview;
