const scriptsOf = (page: Document) =>
  [...page.querySelectorAll('script[src*="/index-"]')].map((script) => script.getAttribute('src')).join();

/**
 * A page may stay open for days, while the server gets a new build. Every build gives its scripts other names, so there
 * is a newer build when the server's page names other scripts than the open one.
 */
export async function findNewVersion(): Promise<{ start(): void } | undefined> {
  const running = scriptsOf(document);
  if (!running || !navigator.onLine) return undefined;
  const reply = await fetch('/', { cache: 'no-store' });
  const served = scriptsOf(new DOMParser().parseFromString(await reply.text(), 'text/html'));
  return served && served !== running ? { start: () => location.reload() } : undefined;
}
