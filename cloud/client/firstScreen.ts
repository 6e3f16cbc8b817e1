import { whenIdle } from '@/platform/running/whenIdle';

/** Time for a first press, and for the page beneath the bar. */
const PRESS = 300;
/** How much longer a busy phone may put off reading the answers. */
const LATEST = 700;
/** The most that anybody waits: the screen may never come, as when the device can't read what it has kept. */
const PATIENCE = 3000;

export type FirstScreen = ReturnType<typeof createFirstScreen>;

/**
 * While the first screen is drawn from what the device remembers, the server's answers stay unread: that of an old pair
 * takes as long to read as a good part of the screen to draw, and brings little that is new.
 */
export function createFirstScreen() {
  let drawn: Promise<void> | undefined;
  let end = () => {};
  return {
    isBeingDrawn(): void {
      end();
      drawn = new Promise((resolve) => {
        end = resolve;
        setTimeout(resolve, PATIENCE);
      });
    },
    isThere: (): void => void whenIdle(() => end(), PRESS, LATEST),
    /** Nobody waits where none is being drawn. */
    drawn: () => drawn,
  };
}
