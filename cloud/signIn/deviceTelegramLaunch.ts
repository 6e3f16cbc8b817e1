import { serverAddress } from '@/cloud/client/cloudProject';
import { settings } from '@/platform/build/settings';
import { pageAddress } from '@/platform/outside/pageAddress';
import { createTelegramLaunch } from './telegramLaunch';

/** Has to be loaded before anything else reads the page's address, since it takes the sign-in data out of that. */
export const { finishTelegramLaunch, recordTelegramLaunchError, takeTelegramLaunchNotice } =
  createTelegramLaunch(pageAddress, (address, init) =>
    fetch(serverAddress(settings.cloud, `${address}`), init),
  );
