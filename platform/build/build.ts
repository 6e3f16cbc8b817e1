import { Platform } from 'react-native';
import { expo } from '@/app.json';
import { settings } from './settings';

/** Which build of the application this is, and on what it runs. */
export const build = {
  platform: Platform.OS,
  version: expo.version,
  revision: settings.buildRevision,
};
