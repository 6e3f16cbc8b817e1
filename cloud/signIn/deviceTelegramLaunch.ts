import { serverAddress } from '@/cloud/client/cloudProject';
import { settings } from '@/platform/build/settings';
import { pageAddress } from '@/platform/outside/pageAddress';
import { createTelegramLaunch } from './telegramLaunch';

/** To be loaded before anything else that reads the page's address. */
export const { finishTelegramLaunch, recordTelegramLaunchError, takeTelegramLaunchNotice } =
  createTelegramLaunch(pageAddress, (address, init) =>
    fetch(serverAddress(settings.cloud, `${address}`), init),
  );
