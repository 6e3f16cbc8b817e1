import { Linking } from 'react-native';

/** Links that lead into the application, such as an invitation or the way back from a sign-in page. */
export const incomingLinks = {
  /** The link that has started the application. */
  launchLink: (): Promise<string | null> => Linking.getInitialURL(),
  watchLinks(listener: (link: string) => void): () => void {
    const subscription = Linking.addEventListener('url', ({ url }) => listener(url));
    return () => subscription.remove();
  },
};
