/*
 * Plays scripted touches against the touch tracker and compares the callbacks it makes, in order.
 * The helper stands in for the gesture system: it asks whether the touch is claimed, then sends
 * moves, and ends the touch in the matching way. Fake timers let a hold pass without real waiting.
 */
import { createMessageTouches } from './messageTouches';

type Step = [dx: number, dy: number, fingers?: number] | number;

/**
 * What a touch on a message leads to. Each step is a place of the finger, or a number of milliseconds to wait.
 *
 * @param fromEdge how far from the right edge of the screen the finger comes down
 */
function touch(fromEdge: number, ...steps: Step[]): string[] {
  const told: string[] = [];
  const quiet = () => {};
  const touches = createMessageTouches(() => ({
    onReply: () => told.push('reply'),
    onMenu: () => told.push('menu'),
    haptic: () => told.push('haptic'),
    onActive: quiet,
    light: quiet,
    drag: quiet,
    slideBack: quiet,
  }));
  // The finger comes down at zero, so the coordinates of later steps equal the distance travelled.
  let finger = { pageX: 0, pageY: 0, touches: { length: 1 } };
  let claimed = false;
  touches.start(finger, fromEdge);
  for (const step of steps) {
    if (typeof step === 'number') jest.advanceTimersByTime(step);
    else {
      finger = { pageX: step[0], pageY: step[1], touches: { length: step[2] ?? 1 } };
      // Once claimed, a touch stays claimed and isn't asked about again. The claiming step is also
      // passed on as a move, which is why a single step to 40 already gives the haptic.
      claimed ||= touches.claims(finger);
      if (claimed) touches.move(finger);
    }
  }
  (claimed ? touches.release : touches.endHold)(finger);
  // A hold timer that outlived its touch would fire here and add a stray "menu" to the result.
  jest.runAllTimers();
  return told;
}

beforeEach(() => jest.useFakeTimers());
afterEach(() => jest.useRealTimers());

// The numbers sit on the limits: 419 ms is one short of a hold, and 39 points one short of a
// reply. The slanted swipe fails because 45 isn't more than 1.5 × 30.
test.each<[string, Step[], string[]]>([
  ['a tap', [419], []],
  ['a hold opens the menu once', [[9, 0], 600], ['menu']],
  ['a short swipe', [[39, 0], 600], []],
  [
    'a swipe to the right is felt once',
    [
      [40, 0],
      [20, 0],
      [70, 0],
    ],
    ['haptic', 'reply'],
  ],
  ['a swipe to the left', [[-22, 0]], ['haptic', 'menu']],
  ['a slanted one', [[45, 30]], []],
  ['what began as scrolling stays that', [[9, 10], [80, 10], 600], []],
  [
    'a second finger',
    [
      [20, 0],
      [60, 0, 2],
      [70, 0],
    ],
    [],
  ],
  ['after a hold, left does nothing', [420, [-30, 0]], ['menu']],
  ['after a hold, right still replies', [420, [50, 0]], ['menu', 'reply']],
])('%s', (_name, steps, told) => expect(touch(100, ...steps)).toEqual(told));

// At 28 points from the edge, leftward travel has no action, though -80 would otherwise open the
// menu. Moving by 9 stays below the limit of 10, so it still counts as a hold.
test.each<[string, Step[], string[]]>([
  ['a swipe to the left leaves the dialogue', [[-11, 0], 600, [-80, 0]], []],
  ['a hold opens the menu', [[-9, 0], 600], ['menu']],
])('at the edge %s', (_name, steps, told) => expect(touch(28, ...steps)).toEqual(told));
