import { whenIdle } from '@/platform/running/whenIdle';

/**
 * How long the application waits after the first screen before it reads the server's answers, in milliseconds. In this
 * time the rest of the page is drawn, and a first press is answered at once.
 */
const PRESS = 300;
/** Milliseconds by which a busy phone may put off reading the answers still longer. */
const LATEST = 700;
/**
 * Milliseconds after which the server's answers are read in any case. If the device can't read its stored data, the
 * first screen may never come.
 */
const PATIENCE = 3000;

export type FirstScreen = ReturnType<typeof createFirstScreen>;

/**
 * While the first screen is drawn from what the device remembers, the server's answers stay unread. They may be long,
 * and reading them would delay the screen.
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
    /** Resolves when the server's answers may be read. Undefined if they don't have to wait for a first screen. */
    drawn: () => drawn,
  };
}
