import './phoneGlobals';
// Takes its fields out of the page's address before anybody else reads that.
import '../cloud/deviceTelegramLaunch';
import { registerRootComponent } from 'expo';
import { cloudBaseUrl, getCloudClient } from '../cloud/deviceCloud';
import { installDiagnostics } from '../cloud/deviceDiagnostics';
import { finishTelegramLaunch, recordTelegramLaunchError } from '../cloud/deviceTelegramLaunch';
import { pageAddress } from '../platform/pageAddress';
import { settings } from '../platform/settings';
import { App } from './App';

installDiagnostics();

const start = () => registerRootComponent(App);
const client = getCloudClient();
if (pageAddress && client) {
  // Whoever follows a link of the bot is signed in before anything shows.
  finishTelegramLaunch(client, cloudBaseUrl, settings.cloud.key).catch(recordTelegramLaunchError).then(start);
} else start();
