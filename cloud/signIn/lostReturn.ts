import type { PageAddress } from '@/platform/outside/pageAddress';

/**
 * Whoever stays on Google's page for more than five minutes is led to the first page of the web application, also when
 * they had come from a phone's own: the service has forgotten by then. Gives what to tell them, once.
 */
export function createLostReturn(page: PageAddress | undefined): () => string {
  const url = page && new URL(page.address);
  // At any other address the page that waits for the sign-in says itself what went wrong.
  let lost = url?.pathname === '/' && url.searchParams.has('error_code');
  return () => {
    if (!page || !url || !lost) return '';
    lost = false;
    for (const name of ['error', 'error_code', 'error_description']) url.searchParams.delete(name);
    page.replace(url.pathname + url.search);
    return 'Вход через Google затянулся и не удался. Открой Kerno и попробуй ещё раз.';
  };
}
