import type { PageAddress } from '@/platform/outside/pageAddress';

/**
 * After five minutes on Google's page, the sign-in service has forgotten where a person came from. It sends them to the
 * first page of the web application then. This makes a function that gives the notice to show them there.
 */
export function createLostReturn(page: PageAddress | undefined): () => string {
  const url = page && new URL(page.address);
  // At other addresses, such as /auth/callback, the error reaches the sign-in itself, which shows its own message.
  let lost = url?.pathname === '/' && url.searchParams.has('error_code');
  return () => {
    if (!page || !url || !lost) return '';
    lost = false;
    for (const name of ['error', 'error_code', 'error_description']) url.searchParams.delete(name);
    page.replace(url.pathname + url.search);
    return 'Вход через Google затянулся и не удался. Открой Kerno и попробуй ещё раз.';
  };
}
