import { type HttpGet, loadLinkPreview } from '@/domain/links/linkPreview';
import { pageText } from '@/domain/links/pageText';

/** `text()` of a phone's response reads every page as UTF-8. This goes by the encoding that the page names. */
const readAsWritten =
  (httpGet: typeof fetch): HttpGet =>
  async (url, options) => {
    const response = await httpGet(url, options);
    const { ok, headers } = response;
    const text = async () =>
      pageText(new Uint8Array(await response.arrayBuffer()), headers.get('content-type') ?? '');
    return { ok, url: response.url, headers, text };
  };

/** A phone reads the pages of other sites itself. */
export const loadPagePreview: typeof loadLinkPreview = (url, _httpGet, signal) =>
  loadLinkPreview(url, readAsWritten(fetch), signal);
