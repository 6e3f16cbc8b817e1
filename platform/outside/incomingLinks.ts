import { Linking } from 'react-native';

/** Links that lead into the application, such as an invitation or the way back from a sign-in page. */
export const incomingLinks = {
  launchLink: (): Promise<string | null> => Linking.getInitialURL(),
  watchLinks(listener: (link: string) => void): () => void {
    const subscription = Linking.addEventListener('url', ({ url }) => listener(url));
    return () => subscription.remove();
  },
};
