import './atOnce';
import { registerRootComponent } from 'expo';
import { beginReadingCopy } from '@/cloud/account/earlyCopy';
import { installDiagnostics } from '@/cloud/analytics/deviceDiagnostics';
import { cloudBaseUrl, getCloudClient } from '@/cloud/deviceCloud';
import { finishTelegramLaunch, recordTelegramLaunchError } from '@/cloud/signIn/deviceTelegramLaunch';
import { startFromLastZone } from '@/domain/base/localTime';
import { installKeyControl } from '@/platform/keyControl';
import { pageAddress } from '@/platform/pageAddress';
import { settings } from '@/platform/settings';
import { startMemory } from '@/platform/startMemory';
import { App } from './App';

startFromLastZone(startMemory('brenta-device-zone'));
beginReadingCopy();
installDiagnostics();
installKeyControl();

const start = () => registerRootComponent(App);
const client = getCloudClient();
if (pageAddress && client) {
  // Whoever follows a link of the bot is signed in before anything shows.
  finishTelegramLaunch(client, cloudBaseUrl, settings.cloud.key).catch(recordTelegramLaunchError).then(start);
} else start();
