/**
 * The page lists the files for later as `link[rel=later]`. This has the browser fetch them: a picture at once
 * (preload), scripts when it has nothing else to do (prefetch).
 */
function sendFor(kind: 'image' | 'script') {
  for (const link of document.querySelectorAll<HTMLLinkElement>(`link[rel=later][as=${kind}]`)) {
    link.rel = kind === 'image' ? 'preload' : 'prefetch';
  }
}

export const fetchFirstPicture = () => sendFor('image');

/** Waits for the page's fonts, which are needed first. */
export const fetchLaterScripts = () => void document.fonts.ready.then(() => sendFor('script'));

const isPage = async (address: string, cache: RequestCache) => {
  const reply = await fetch(address, { cache });
  return !reply.ok || Boolean(reply.headers.get('Content-Type')?.startsWith('text/html'));
};

/**
 * Some web servers answer the request for a missing script with a page, and a browser may cache that page as the script
 * for a year. This fetches such scripts again, past the cache, and reloads the application once all of them are there.
 * Answers whether any script was such a page.
 */
export async function takeScriptsAnew(): Promise<boolean> {
  const scripts = [...document.querySelectorAll<HTMLLinkElement>('link[as=script]')].map(({ href }) => href);
  const stillPages = (cache: RequestCache) =>
    Promise.all(scripts.map((address) => isPage(address, cache).catch(() => true))).then((pages) =>
      pages.includes(true),
    );
  if (!(await stillPages('force-cache'))) return false;
  if (!(await stillPages('reload'))) location.reload();
  return true;
}
