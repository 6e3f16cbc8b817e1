import { loadLinkPreview } from '@/domain/links/linkPreview';

/** A phone reads the pages of other sites itself. */
export const loadPagePreview = loadLinkPreview;
