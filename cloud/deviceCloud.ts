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
 * The cloud as this device has it: the one copy of everything that `cloud/` makes, with the device's own
 * storage, clock and sockets. Hooks and providers import from here; what they hand on takes it as an argument.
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
  // What can't be found is uploaded once more.
  storage: plainStore(storage, orNothing),
  sent: keepSentMedia,
  serverAddress: (address) => serverAddress(project, address),
});
