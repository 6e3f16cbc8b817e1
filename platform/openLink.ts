import { Linking } from 'react-native';

/** Opens an address outside of the application. A browser never says that it has held the new window back. */
export const openLink = (address: string): Promise<unknown> => Linking.openURL(address);
