/** Sends for what the page names as later: a picture for now, or a script that is needed in a while. */
function sendFor(kind: 'image' | 'script') {
  for (const link of document.querySelectorAll<HTMLLinkElement>(`link[rel=later][as=${kind}]`)) {
    link.rel = kind === 'image' ? 'preload' : 'prefetch';
  }
}

export const fetchFirstPicture = () => sendFor('image');

/** Once the page has got the letters that it is set in. */
export const fetchLaterScripts = () => void document.fonts.ready.then(() => sendFor('script'));

const isPage = async (address: string, cache: RequestCache) => {
  const reply = await fetch(address, { cache });
  return !reply.ok || Boolean(reply.headers.get('Content-Type')?.startsWith('text/html'));
};

/**
 * Some web servers answer a missing script with a page, and a browser may keep that as the script for a year. Asks for such
 * a one past what is kept, and loads the page again once it has come. Answers whether there was any.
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
