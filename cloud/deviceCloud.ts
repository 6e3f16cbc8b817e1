import { watchLifecycle } from '../platform/lifecycle';
import { secureStorage } from '../platform/secureStorage';
import { settings } from '../platform/settings';
import { createCloudCall } from './cloudCall';
import { openCloud } from './cloudClient';
import { isCloudConfigured, withoutSlash } from './cloudProject';

/**
 * The cloud as this device has it: the one copy of everything that `cloud/` makes, with the device's own
 * storage, clock and sockets. Hooks and providers import from here; what they hand on takes it as an argument.
 */
const project = settings.cloud;

export const cloudConfigured = isCloudConfigured(project);
export const cloudBaseUrl = withoutSlash(project.address);

export const { getCloudClient, createTemporaryAuthClient, readPersistedCloudSession } = openCloud({
  project,
  secureStorage,
  watchLifecycle,
  WebSocket,
});

export const cloudCall = createCloudCall(getCloudClient);
