const { mkdirSync, writeFileSync } = require('node:fs');
const { join } = require('node:path');
const {
  AndroidConfig,
  withAppBuildGradle,
  withAndroidManifest,
  withDangerousMod,
  withMainActivity,
  withMainApplication,
} = require('expo/config-plugins');

/** Puts lines into generated code, or says that the code looks different now. */
function insert(code, place, lines) {
  const [before, after, ...more] = code.split(place);
  if (after === undefined || more.length > 0)
    throw new Error(`The project's template has changed: "${place}"`);
  return before + lines(place) + after;
}

/**
 * When Android has ended the process of an application that is still among the recent ones, it makes the activity
 * anew: first with the intent that once started it, then with the one that the person has just caused. Neither the
 * notices nor the links tell them apart: without this, an old one is answered again, and the new one is lost.
 */
function answeringOnlyNewIntents(mainActivity) {
  const imported = insert(
    mainActivity,
    'import android.os.Build\n',
    (line) => `import android.content.Intent\n${line}`,
  );
  return insert(
    imported,
    '    super.onCreate(null)\n  }\n',
    (end) => `    val fromHistory = intent.flags and Intent.FLAG_ACTIVITY_LAUNCHED_FROM_HISTORY != 0
    if (savedInstanceState != null || fromHistory) intent = Intent(this, MainActivity::class.java)
${end}
  override fun onNewIntent(intent: Intent) {
    setIntent(intent)
    super.onNewIntent(intent)
  }
`,
  );
}

const withNewIntents = (config) =>
  withMainActivity(config, (changed) => {
    changed.modResults.contents = endingWithActivity(answeringOnlyNewIntents(changed.modResults.contents));
    return changed;
  });

/**
 * While the camera is open, Android may end the activity beneath it and leave the process. Then the library for
 * photos takes every later pick for cancelled. So the process is ended too: an application that begins anew finds the
 * photo.
 */
const endingWithActivity = (mainActivity) =>
  insert(
    mainActivity,
    '  override fun onNewIntent(',
    (start) => `  override fun onDestroy() {
    super.onDestroy()
    if (!isFinishing && !isChangingConfigurations) android.os.Process.killProcess(android.os.Process.myPid())
  }

${start}`,
  );

/**
 * Makes the application dark from its first moment. Until it says so itself, the system's bars would follow the
 * phone's own light or dark mode.
 */
const darkFromTheStart = (mainApplication) =>
  insert(
    mainApplication,
    '    super.onCreate()\n',
    (line) =>
      `${line}    androidx.appcompat.app.AppCompatDelegate.setDefaultNightMode(androidx.appcompat.app.AppCompatDelegate.MODE_NIGHT_YES)\n`,
  );

const withDarkStart = (config) =>
  withMainApplication(config, (changed) => {
    changed.modResults.contents = darkFromTheStart(changed.modResults.contents);
    return changed;
  });

/**
 * Keeps the activity when a foldable is opened, things are shown larger or a keyboard connects. Android would make a
 * new one. That closes what was open, and the camera can't be opened from it: the packages have registered with the
 * old activity.
 */
const withSteadyActivity = (config) =>
  withAndroidManifest(config, (changed) => {
    const { $ } = AndroidConfig.Manifest.getMainActivityOrThrow(changed.modResults);
    const handled = [
      ...$['android:configChanges'].split('|'),
      'density',
      'fontScale',
      'fontWeightAdjustment',
      // This changes when a keyboard connects, since that has arrow keys. Many remote controls have them too.
      'navigation',
      'locale',
      'layoutDirection',
    ];
    $['android:configChanges'] = [...new Set(handled)].join('|');
    return changed;
  });

/**
 * What a backup keeps. The keys in the secure store mean nothing on another phone. The list of planned notices would
 * do harm there: their alarms are missing, and the next start of the phone brings them back for somebody who may
 * never have signed in.
 */
const kept = `<include domain="sharedpref" path="."/>
    <exclude domain="sharedpref" path="SecureStore"/>
    <exclude domain="sharedpref" path="expo.modules.notifications.SharedPreferencesNotificationsStore"/>`;
const backupRules = {
  backup_rules: `<full-backup-content>
    ${kept}
</full-backup-content>`,
  data_extraction_rules: `<data-extraction-rules>
  <cloud-backup>
    ${kept}
  </cloud-backup>
  <device-transfer>
    ${kept}
  </device-transfer>
</data-extraction-rules>`,
};

function withBackupRules(config) {
  const withRules = withAndroidManifest(config, (changed) => {
    const [application] = changed.modResults.manifest.application;
    application.$['android:fullBackupContent'] = '@xml/backup_rules';
    application.$['android:dataExtractionRules'] = '@xml/data_extraction_rules';
    return changed;
  });
  return withDangerousMod(withRules, [
    'android',
    (changed) => {
      const folder = join(changed.modRequest.platformProjectRoot, 'app/src/main/res/xml');
      mkdirSync(folder, { recursive: true });
      for (const [name, rules] of Object.entries(backupRules)) {
        writeFileSync(join(folder, `${name}.xml`), `<?xml version="1.0" encoding="utf-8"?>\n${rules}\n`);
      }
      return changed;
    },
  ]);
}

/**
 * The template signs a release with a key that lies open in every such project: anybody could build an update that reads
 * the pair's dialogue. And a phone takes no update with another key, so it has to be one's own from the first day.
 */
function signedWithOwnKey(buildGradle) {
  const withKey = insert(
    buildGradle,
    '    signingConfigs {\n',
    (start) => `${start}        release {
            def keystore = System.getenv('SIGNING_KEYSTORE')
            if (keystore) {
                storeFile rootDir.parentFile.toPath().resolve(keystore).toFile()
                storePassword System.getenv('SIGNING_PASSWORD')
                keyAlias 'kerno'
                keyPassword System.getenv('SIGNING_PASSWORD')
            }
        }
`,
  );
  const signed = insert(withKey, '            signingConfig signingConfigs.debug\n            def ', (line) =>
    line.replace('.debug', '.release'),
  );
  return `${signed}
tasks.matching { it.name == 'preReleaseBuild' }.configureEach {
    doFirst {
        def key = android.signingConfigs.release
        def password = (key.storePassword ?: '').toCharArray()
        if (!key.storeFile?.exists() || !java.security.KeyStore.getInstance(key.storeFile, password).containsAlias('kerno')) {
            throw new GradleException('A release needs a key of your own, named "kerno", in SIGNING_KEYSTORE: docs/hosting.md says how to make it. The public one of the template would let anybody build an update.')
        }
    }
}
`;
}

const withOwnKey = (config) =>
  withAppBuildGradle(config, (changed) => {
    changed.modResults.contents = signedWithOwnKey(changed.modResults.contents);
    return changed;
  });

module.exports = {
  signedWithOwnKey,
  withOwnKey,
  answeringOnlyNewIntents,
  endingWithActivity,
  darkFromTheStart,
  withNewIntents,
  withDarkStart,
  withSteadyActivity,
  withBackupRules,
};
