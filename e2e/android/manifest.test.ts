import { execFileSync } from 'node:child_process';
import { existsSync, readFileSync } from 'node:fs';
import {
  answeringOnlyNewIntents,
  darkFromTheStart,
  endingWithActivity,
  signedWithOwnKey,
} from '@/scripts/androidProject';

type Entry = { $: Record<string, string> };

/** The application's own manifest, as the plugins leave it. */
function ownManifest(): {
  'uses-permission': Entry[];
  application: [Entry & { service: Entry[]; activity: Entry[] }];
} {
  const address = { EXPO_PUBLIC_WEB_ADDRESS: 'https://kerno.example' };
  const env = { ...process.env, ...address, EXPO_OFFLINE: '1', EXPO_NO_TELEMETRY: '1' };
  const printed = execFileSync('npx', ['expo', 'config', '--type', 'introspect', '--json'], { env });
  return JSON.parse(printed.toString())._internal.modResults.android.manifest.manifest;
}

/**
 * The manifests of the packages, which a build merges into the application's own. What their Java libraries add can't
 * be seen from here.
 */
const merged = Object.keys(JSON.parse(readFileSync('package-lock.json', 'utf8')).packages)
  .map((folder) => `${folder}/android/src/main/AndroidManifest.xml`)
  .filter(existsSync)
  .map((file) => readFileSync(file, 'utf8'))
  .join('');

/**
 * The last word of each name that a build keeps, from the application's own entries and from the matches in the
 * packages' manifests. What the application removes is left out.
 */
function staying(own: Entry[], inPackages: RegExp): string[] {
  const nameOf = ({ $ }: Entry) => $['android:name'] ?? '';
  const lastWord = (name = '') => name.slice(name.lastIndexOf('.') + 1);
  const removed = own.filter(({ $ }) => $['tools:node'] === 'remove').map((entry) => lastWord(nameOf(entry)));
  const all = [...own.map(nameOf), ...[...merged.matchAll(inPackages)].map(([, name]) => name)].map(lastWord);
  return [...new Set(all)].filter((name) => !removed.includes(name)).sort();
}

const ofTemplate = (file: string) =>
  execFileSync('tar', ['-xOzf', 'node_modules/expo/template.tgz', '--wildcards', file]).toString();

test('a release is never signed with the key that everybody has', () => {
  const build = signedWithOwnKey(ofTemplate('*/android/app/build.gradle'));
  const signedBy = (type: string) =>
    new RegExp(`buildTypes \\{[\\s\\S]*? ${type} \\{[^}]*?signingConfig signingConfigs\\.(\\w+)`).exec(
      build,
    )?.[1];
  expect([signedBy('debug'), signedBy('release')]).toEqual(['debug', 'release']);
  expect(build).toMatch(
    /preReleaseBuild[\s\S]*throw new GradleException\('A release needs a key of your own/,
  );
});

test('a notice or a link that was answered is not answered again', () => {
  const activity = answeringOnlyNewIntents(ofTemplate('*/MainActivity.kt'));
  expect(activity).toMatch(/if \(savedInstanceState != null .*\) intent = .*\n\s*super\.onCreate/);
  expect(activity).toMatch(/setIntent\(intent\)\n\s*super\.onNewIntent\(intent\)/);
});

test('the application is dark before anything shows, and ends with its activity', () => {
  expect(darkFromTheStart(ofTemplate('*/MainApplication.kt'))).toMatch(
    /super\.onCreate\(\)\n.*setDefaultNightMode\(.*MODE_NIGHT_YES\)[\s\S]*loadReactNative/,
  );
  const activity = endingWithActivity(answeringOnlyNewIntents(ofTemplate('*/MainActivity.kt')));
  expect(activity).toMatch(/onDestroy\(\)[^}]*!isFinishing && !isChangingConfigurations\) .*killProcess/);
});

test('the package asks only for what the application uses, and runs nothing in the foreground', () => {
  const { 'uses-permission': permissions, application } = ownManifest();
  const [{ $: settings, service, activity }] = application;
  expect(staying(permissions, /<uses-permission[^>]*android:name="([^"]+)"/g)).toEqual([
    'ACCESS_COARSE_LOCATION',
    'ACCESS_FINE_LOCATION',
    'ACCESS_NETWORK_STATE',
    'CAMERA',
    'INTERNET',
    'MODIFY_AUDIO_SETTINGS',
    'POST_NOTIFICATIONS',
    // Reminders are planned again after a restart.
    'RECEIVE_BOOT_COMPLETED',
    'RECORD_AUDIO',
    'VIBRATE',
    'WRITE_EXTERNAL_STORAGE',
  ]);
  expect(staying(service, /<service[^>]*android:name="([^"]+)"[^>]*foregroundServiceType/g)).toEqual([]);
  expect(settings['android:usesCleartextTraffic']).toBeUndefined();
  // A link with an invitation opens the application.
  expect(JSON.stringify(activity)).toContain('{"android:scheme":"https","android:host":"kerno.example"');
  // What is open stays so when a foldable is opened, the letters get larger or a keyboard connects.
  expect(activity[0]?.$['android:configChanges']?.split('|')).toEqual(
    expect.arrayContaining(['density', 'fontScale', 'keyboard', 'navigation', 'uiMode']),
  );
  // Written by our own plugin: the list of planned notices stays out of the backup.
  expect(settings['android:dataExtractionRules']).toBe('@xml/data_extraction_rules');
});
