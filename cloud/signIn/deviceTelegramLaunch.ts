import { serverAddress } from '@/cloud/client/cloudProject';
import { pageAddress } from '@/platform/pageAddress';
import { settings } from '@/platform/settings';
import { createTelegramLaunch } from './telegramLaunch';

/** To be loaded before anything else that reads the page's address. */
export const { finishTelegramLaunch, recordTelegramLaunchError, takeTelegramLaunchNotice } =
  createTelegramLaunch(pageAddress, (address, init) =>
    fetch(serverAddress(settings.cloud, `${address}`), init),
  );
