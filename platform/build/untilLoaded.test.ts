import { untilLoaded } from './untilLoaded';

jest.mock('./laterFiles', () => jest.requireActual('./laterFiles.web'));

const page = 'text/html; charset=utf-8';
const script = 'text/javascript';

/**
 * A browser that has kept something of the type `kept` in place of the script. `served` are the types of the server's
 * answers, one after the other.
 */
function browser(kept: string, ...served: string[]) {
  const reload = jest.fn();
  const fetch = async (_address: string, { cache }: RequestInit) => {
    const type = cache === 'reload' ? (served.shift() ?? script) : kept;
    return new Response('', { headers: { 'Content-Type': type } });
  };
  const document = { querySelectorAll: () => [{ href: '/PairedApp.js' }] };
  Object.assign(globalThis, { document, fetch, location: { reload } });
  return reload;
}

const load = jest.fn(async () => {
  throw new Error('Requiring unknown module "5".');
});

beforeEach(() => jest.useFakeTimers());
afterEach(() => jest.useRealTimers());

test('a page that was kept in place of a script is replaced as soon as the script is there', async () => {
  const reload = browser(page, page, page);
  void untilLoaded(load)();
  await jest.advanceTimersByTimeAsync(1500);
  expect(reload).not.toHaveBeenCalled();
  await jest.advanceTimersByTimeAsync(2000);
  expect(reload).toHaveBeenCalledTimes(1);
});

test('a fault of the part itself is not waited for', async () => {
  const reload = browser(script);
  await expect(untilLoaded(load)()).rejects.toThrow('unknown module');
  expect(reload).not.toHaveBeenCalled();
});
