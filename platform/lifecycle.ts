import { AppState } from 'react-native';

/** Whether the person is looking. In a browser this is the page's visibility. */
export type Lifecycle = 'active' | 'background';

export function lifecycle(): Lifecycle {
  return AppState.currentState === 'active' ? 'active' : 'background';
}

/** Calls the listener at every change until the returned function is called. */
export function watchLifecycle(listener: (state: Lifecycle) => void): () => void {
  const subscription = AppState.addEventListener('change', () => listener(lifecycle()));
  return () => subscription.remove();
}
