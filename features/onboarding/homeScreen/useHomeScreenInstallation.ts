import { useState } from 'react';
import { browserIdentity } from '@/platform/running/browserWindow';
import { type HomeScreenInstallation, homeScreenInstallation } from './homeScreenInstallation';

export const readHomeScreenInstallation = () => homeScreenInstallation(browserIdentity());

/** Read once: the icon opens another page, and this one stays what it was. */
export function useHomeScreenInstallation(): HomeScreenInstallation {
  const [installation] = useState(readHomeScreenInstallation);
  return installation;
}
