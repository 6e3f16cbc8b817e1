import { gunzipSync } from 'node:zlib';
import type { Page } from 'playwright-core';
import { settings } from '@/platform/build/settings';

const { host } = settings.analytics;

/** What a phone reports about its use, as the analytics service would get it. */
export type Measured = { event: string; properties: Record<string, unknown> }[];

/**
 * Starts the application anew with a key for the analytics service, as a published build has one. Its reports come
 * into the returned list instead of leaving this machine. The latest come when the application next goes to the
 * background.
 */
export async function measure(phone: Page): Promise<Measured> {
  const measured: Measured = [];
  await phone.route('**/index-*.js', async (route) => {
    const reply = await route.fetch();
    const script = (await reply.text()).replace(/(analytics:\{key:)''/, "$1'phc_of_a_journey'");
    await route.fulfill({ response: reply, body: script });
  });
  await phone.route(`${host}/**`, async (route) => {
    const body = route.request().postDataBuffer();
    if (body) measured.push(...(JSON.parse(`${body[0] === 0x1f ? gunzipSync(body) : body}`).batch ?? []));
    await route.fulfill({ json: { status: 1 }, headers: { 'access-control-allow-origin': '*' } });
  });
  await phone.reload();
  return measured;
}
