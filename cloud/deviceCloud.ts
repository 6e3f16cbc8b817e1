import { currentTimeZone } from '@/domain/base/localTime';
import { settings } from '@/platform/build/settings';
import { files } from '@/platform/files/files';
import { lifecycle, watchLifecycle } from '@/platform/running/lifecycle';
import { secureStorage } from '@/platform/storage/secureStorage';
import { storage } from '@/platform/storage/storage';
import { orNothing, plainStore } from '@/platform/storage/storageTypes';
import { createCloudCall } from './client/cloudCall';
import { openCloud } from './client/cloudClient';
import { isCloudConfigured, serverAddress, withoutSlash } from './client/cloudProject';
import { createFirstScreen } from './client/firstScreen';
import { createForegroundPolling } from './client/foregroundPolling';
import { createRowWatch } from './client/rowWatch';
import { createZoneFirst } from './client/zoneFirst';
import { keepSentMedia } from './media/deviceMedia';
import { createUploads } from './media/uploads';

/**
 * The functions of `cloud/client/` and `cloud/media/`, made once with the storage, clock and sockets of this device.
 * Hooks, providers and the files `device….ts` import them from here. All other code gets them as arguments.
 */
const project = settings.cloud;

export const cloudConfigured = isCloudConfigured(project);
export const cloudBaseUrl = withoutSlash(project.address);

export const firstScreen = createFirstScreen();

export const { getCloudClient, createTemporaryAuthClient, readPersistedCloudSession, forgetCloudSession } =
  openCloud({
    project,
    secureStorage,
    watchLifecycle,
    WebSocket,
    firstScreen,
  });

export const { call: cloudCall, beginWithZone } = createZoneFirst(
  createCloudCall(getCloudClient),
  currentTimeZone,
);
export const watchRow = createRowWatch(getCloudClient);
export const foregroundPolling = createForegroundPolling({ lifecycle, watchLifecycle });

export const { uploadActionMedia, uploadProfilePhoto } = createUploads({
  call: cloudCall,
  files,
  // When the record of an earlier upload can't be read, the file is uploaded once more.
  storage: plainStore(storage, orNothing),
  sent: keepSentMedia,
  serverAddress: (address) => serverAddress(project, address),
});
