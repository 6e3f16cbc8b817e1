import { BackHandler } from 'react-native';

/**
 * Calls the listener when the person presses the back key, until the returned function is called. The newest
 * listener is asked first. Once one answers true, no other is asked.
 */
export function watchBackKey(listener: () => boolean): () => void {
  const subscription = BackHandler.addEventListener('hardwareBackPress', listener);
  return () => subscription.remove();
}
