import { loadPagePreview } from '@/platform/outside/pagePreview';
import { createPreviewLoader } from './previewLoader';

/** The preview of a link, fetched once for all who ask. */
export const requestLinkPreview = createPreviewLoader(loadPagePreview);
