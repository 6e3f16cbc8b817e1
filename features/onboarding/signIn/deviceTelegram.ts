import { getCloudClient } from '@/cloud/deviceCloud';
import { settings } from '@/platform/build/settings';
import { openLink } from '@/platform/outside/openLink';
import { secureStorage } from '@/platform/storage/secureStorage';
import { botAddress } from './telegramBot';
import { createTelegramRequest } from './telegramClient';
import type { TelegramServices } from './telegramConnection';

const project = settings.cloud;

/** Calls the server's Telegram function from this device. */
export const telegramRequest = createTelegramRequest({ getCloudClient, project });

export const deviceTelegram: TelegramServices = {
  telegramRequest,
  getCloudClient,
  openLink: (link) => openLink(botAddress(project, link)),
  storage: secureStorage,
};
