import { Linking } from 'react-native';

/** Links of the application's own that the person has followed from somewhere else. */
export const incomingLinks = {
  /** The link that has started the application. */
  launchLink: (): Promise<string | null> => Linking.getInitialURL(),
  watchLinks(listener: (link: string) => void): () => void {
    const subscription = Linking.addEventListener('url', ({ url }) => listener(url));
    return () => subscription.remove();
  },
};
