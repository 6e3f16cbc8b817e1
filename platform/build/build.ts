import { Platform } from 'react-native';
import { expo } from '@/app.json';
import { settings } from './settings';

export const build = {
  platform: Platform.OS,
  version: expo.version,
  revision: settings.buildRevision,
};
