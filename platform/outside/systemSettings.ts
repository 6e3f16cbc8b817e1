import { Linking } from 'react-native';

/** Opens the application's page in the system's settings. A browser has none. */
export const openSystemSettings: (() => Promise<void>) | undefined = () => Linking.openSettings();
