import './atOnce';
import { registerRootComponent } from 'expo';
import { beginReadingCopy } from '@/cloud/account/earlyCopy';
import { installDiagnostics } from '@/cloud/analytics/deviceDiagnostics';
import { cloudBaseUrl, getCloudClient } from '@/cloud/deviceCloud';
import { finishTelegramLaunch, recordTelegramLaunchError } from '@/cloud/signIn/deviceTelegramLaunch';
import { startFromLastZone } from '@/domain/base/localTime';
import { settings } from '@/platform/build/settings';
import { installKeyControl } from '@/platform/input/keyControl';
import { pageAddress } from '@/platform/outside/pageAddress';
import { startMemory } from '@/platform/storage/startMemory';
import { App } from './App';

startFromLastZone(startMemory('brenta-device-zone'));
beginReadingCopy();
installDiagnostics();
installKeyControl();

const start = () => registerRootComponent(App);
const client = getCloudClient();
if (pageAddress && client) {
  // Somebody who has followed a link of the Telegram bot is signed in before anything shows.
  finishTelegramLaunch(client, cloudBaseUrl, settings.cloud.key).catch(recordTelegramLaunchError).then(start);
} else start();
