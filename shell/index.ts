import './atOnce';
import { registerRootComponent } from 'expo';
import { installDiagnostics } from '@/cloud/analytics/deviceDiagnostics';
import { cloudBaseUrl, getCloudClient } from '@/cloud/deviceCloud';
import { finishTelegramLaunch, recordTelegramLaunchError } from '@/cloud/signIn/deviceTelegramLaunch';
import { installKeyControl } from '@/platform/keyControl';
import { pageAddress } from '@/platform/pageAddress';
import { settings } from '@/platform/settings';
import { App } from './App';

installDiagnostics();
installKeyControl();

const start = () => registerRootComponent(App);
const client = getCloudClient();
if (pageAddress && client) {
  // Whoever follows a link of the bot is signed in before anything shows.
  finishTelegramLaunch(client, cloudBaseUrl, settings.cloud.key).catch(recordTelegramLaunchError).then(start);
} else start();
