import { useState } from 'react';
import { browserIdentity } from '@/platform/running/browserWindow';
import { type HomeScreenInstallation, homeScreenInstallation } from './homeScreenInstallation';

export const readHomeScreenInstallation = () => homeScreenInstallation(browserIdentity());

/** Read only once, since the answer doesn't change while this page is open. */
export function useHomeScreenInstallation(): HomeScreenInstallation {
  const [installation] = useState(readHomeScreenInstallation);
  return installation;
}
