/*
 * Feeds made-up log messages to the progress watch under fake timers, and checks that its promise
 * `hangs` rejects only once steps stop coming.
 */
import { watchProgress } from './progress';

const MINUTE = 60_000;

test('a journey goes on as long as it takes steps, and ends where it only looks', async () => {
  jest.useFakeTimers();
  const { logger, hangs } = watchProgress(4);
  const ended = jest.fn();
  hangs.catch(ended);
  const tell = (...messages: string[]) => {
    for (const message of messages) logger.log('api', 'info', message, [], {});
  };
  const pass = async (...messages: string[]) => {
    tell(...messages);
    // Three minutes stay below the limit of four, so only two passes in a row without a step
    // exceed it. The async variant also lets the rejection reach `ended`.
    await jest.advanceTimersByTimeAsync(3 * MINUTE);
  };

  for (const step of ['locator.click', 'locator.waitFor', 'page.goto']) {
    await pass(`=> ${step} started`, `<= ${step} succeeded`);
  }
  expect(ended).not.toHaveBeenCalled();

  // The last step came at minute 6 and this pass begins at minute 9, so the limit is reached at
  // minute 10, because neither a mere look nor a route call counts as a step.
  await pass('=> locator.isVisible started', '<= locator.isVisible succeeded', '=> route.continue started');
  expect(ended).toHaveBeenCalledTimes(1);
  expect(ended.mock.lastCall[0].stack).toMatch(
    /no step for 4 minutes.*\nlocator\.isVisible\n.*progress\.test\.ts/,
  );
  jest.useRealTimers();
});
