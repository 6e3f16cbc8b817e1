import { AppState } from 'react-native';

/** Whether the person is looking. In a browser this is the page's visibility. */
export type Lifecycle = 'active' | 'background';

/**
 * For how many milliseconds `lifecycle` goes on saying "active" after the person has answered a request for a
 * permission. Android needs a moment to bring the application back to the front.
 */
const BACK_BY_THEN = 1000;

let questions = 0;
const watchers = new Set<() => void>();

export function lifecycle(): Lifecycle {
  return questions > 0 || AppState.currentState === 'active' ? 'active' : 'background';
}

export function watchLifecycle(listener: (state: Lifecycle) => void): () => void {
  let known = lifecycle();
  function look() {
    const now = lifecycle();
    if (now === known) return;
    known = now;
    listener(now);
  }
  watchers.add(look);
  const subscription = AppState.addEventListener('change', look);
  return () => {
    watchers.delete(look);
    subscription.remove();
  };
}

/**
 * Asks the person for a permission. Android does so in a window of its own, which pauses the application. The person
 * hasn't left it, so `lifecycle` says "active" all the while.
 */
export async function whileAsked<Answer>(ask: () => Promise<Answer>): Promise<Answer> {
  questions += 1;
  try {
    return await ask();
  } finally {
    setTimeout(() => {
      questions -= 1;
      for (const look of [...watchers]) look();
    }, BACK_BY_THEN);
  }
}
