const { withAndroidManifest } = require('expo/config-plugins');
const {
  withBackupRules,
  withDarkStart,
  withNewIntents,
  withOwnKey,
  withSteadyActivity,
} = require('./scripts/androidProject');

/** What the template and the libraries ask for, and the application has no use for. */
const blockedPermissions = [
  'android.permission.SYSTEM_ALERT_WINDOW',
  // Photos and files come through the system's pickers. Writing stays: up to Android 9 the camera needs it.
  'android.permission.READ_EXTERNAL_STORAGE',
  // The secure store is never locked by a finger.
  'android.permission.USE_BIOMETRIC',
  'android.permission.USE_FINGERPRINT',
  // Whether there is a network is all that anybody asks.
  'android.permission.ACCESS_WIFI_STATE',
  // Nobody asks which advertisement has led to the installation.
  'com.google.android.finsky.permission.BIND_GET_INSTALL_REFERRER_SERVICE',
  // The icon shows no count, on any maker's home screen.
  'android.permission.READ_APP_BADGE',
  'com.anddoes.launcher.permission.UPDATE_COUNT',
  'com.htc.launcher.permission.READ_SETTINGS',
  'com.htc.launcher.permission.UPDATE_SHORTCUT',
  'com.huawei.android.launcher.permission.CHANGE_BADGE',
  'com.huawei.android.launcher.permission.READ_SETTINGS',
  'com.huawei.android.launcher.permission.WRITE_SETTINGS',
  'com.majeur.launcher.permission.UPDATE_BADGE',
  'com.oppo.launcher.permission.READ_SETTINGS',
  'com.oppo.launcher.permission.WRITE_SETTINGS',
  'com.sec.android.provider.badge.permission.READ',
  'com.sec.android.provider.badge.permission.WRITE',
  'com.sonyericsson.home.permission.BROADCAST_BADGE',
  'com.sonymobile.home.permission.PROVIDER_INSERT_BADGE',
  'me.everything.badger.permission.BADGE_COUNT_READ',
  'me.everything.badger.permission.BADGE_COUNT_WRITE',
];

/** The library for places brings a foreground service that follows a phone about. We ask for one place at a time. */
const withoutLocationService = (config) =>
  withAndroidManifest(config, (changed) => {
    const [application] = changed.modResults.manifest.application;
    const name = 'expo.modules.location.services.LocationTaskService';
    const others = (application.service ?? []).filter(({ $ }) => $['android:name'] !== name);
    application.service = [...others, { $: { 'android:name': name, 'tools:node': 'remove' } }];
    return changed;
  });

/** An invitation opens the application, and not the browser beside it. The page has to agree: see docs/hosting.md. */
function invitationLinks(webAddress = '') {
  if (!webAddress.startsWith('https:')) return undefined;
  const data = [{ scheme: 'https', host: new URL(webAddress).host, path: '/' }];
  return [{ action: 'VIEW', autoVerify: true, category: ['BROWSABLE', 'DEFAULT'], data }];
}

/** Adds to `app.json` what needs a word of explanation, and what belongs to whoever builds the package. */
module.exports = ({ config }) => {
  const ours = {
    ...config,
    android: {
      ...config.android,
      blockedPermissions,
      intentFilters: invitationLinks(process.env.EXPO_PUBLIC_WEB_ADDRESS),
      // Without this file a phone gets no push token.
      googleServicesFile: process.env.GOOGLE_SERVICES_FILE || undefined,
    },
  };
  return [
    withoutLocationService,
    withNewIntents,
    withDarkStart,
    withSteadyActivity,
    withBackupRules,
    withOwnKey,
  ].reduce((done, change) => change(done), ours);
};
