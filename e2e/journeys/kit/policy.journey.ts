/*
 * Checks two protections of the page in a real browser: scripts smuggled in as markup don't run,
 * and a linked site isn't told the address of the page.
 */
import assert from 'node:assert/strict';
import { journey } from '@/e2e/harness/journey';

journey('no text that gets into the page runs there', async ({ openPhone, expectError }) => {
  // The browser reports each refusal as an error, and here those errors are the expected outcome.
  expectError(/Content Security Policy/);
  const phone = await openPhone();
  await phone.getByText('Начать').waitFor();
  const ran = await phone.evaluate(async () => {
    const refused: string[] = [];
    document.addEventListener('securitypolicyviolation', ({ blockedURI }) => refused.push(blockedURI));
    document.body.insertAdjacentHTML(
      'beforeend',
      `<img src="data:," onerror="ran = true"><a id="text" href="javascript:ran = true">Билеты.pdf</a>
       <iframe srcdoc="<script>parent.ran = true</script>"></iframe>`,
    );
    document.getElementById('text')?.click();
    await new Promise((loaded) => document.querySelector('iframe')?.addEventListener('load', loaded));
    while (refused.length < 2) await new Promise((resolve) => setTimeout(resolve, 10));
    // All three snippets would create the same property on `window`, the frame through `parent`,
    // so one look covers them.
    return 'ran' in window;
  });
  assert.equal(ran, false);
});

journey('a linked site does not see where the reader comes from', async ({ openPhone }) => {
  const phone = await openPhone();
  await phone.context().route('https://example.com/', (route) => route.fulfill({ body: '' }));
  // The wait starts before the page opens the link, as a request that came earlier would be
  // missed.
  const asked = phone
    .context()
    .waitForEvent('request', (request) => request.url() === 'https://example.com/');
  await phone.evaluate(() => open('https://example.com/'));
  assert.equal((await (await asked).allHeaders()).referer, undefined);
});
