import { settings } from '@/platform/build/settings';
import { createAnalyticsFilter } from './analyticsFilter';
import { crashCodePath, createCrashFilter, sanitizedCrashEvent } from './crashFilter';
import { publicActivity } from './publicActivity';

const KEY = 'phc_0123456789abcdef';
const USER = '9b4e28ba-2fa1-41d2-883f-0016d3cca427';
const MINUTE = 60_000;

let time = 0;
const clock = () => time;
const pass = (event: string, properties: object) =>
  createAnalyticsFilter(KEY, publicActivity, clock)({ event, properties: { token: KEY, ...properties } })
    ?.properties;

test('an event keeps what is known to be harmless, and nothing else', () => {
  const sent = createAnalyticsFilter(
    KEY,
    publicActivity,
  )({
    event: 'action_submitted',
    uuid: USER,
    timestamp: new Date(Number.NaN),
    properties: {
      token: KEY,
      distinct_id: USER,
      action: 'mood_save',
      screen: 'dialogue',
      platform: 'android',
      app_version: '1.0.0',
      $lib: 'posthog-react-native',
      $lib_version: 'four',
      $device_id: 'Anna’s phone',
      $is_identified: true,
      $ip: '1.2.3.4',
      $set: { name: 'Анна' },
      text: 'Люблю тебя',
    },
  });
  expect(sent).toEqual({
    event: 'action_submitted',
    uuid: USER,
    properties: {
      token: KEY,
      distinct_id: USER,
      action: 'mood_save',
      screen: 'dialogue',
      platform: 'android',
      app_version: '1.0.0',
      $lib: 'posthog-react-native',
      $is_identified: true,
      $ip: '0.0.0.0',
      $geoip_disable: true,
    },
  });
});

test.each<[string, object, object | undefined]>([
  ['$pageview', {}, undefined],
  ['app_opened', { token: 'another' }, undefined],
  ['app_opened', { distinct_id: 'anna@example.com' }, undefined],
  ['app_opened', { screen: 'Письмо Ане' }, {}],
  ['app_backgrounded', { duration_ms: 12.6 }, { duration_ms: 13 }],
  ['$identify', {}, undefined],
  ['$identify', { $anon_distinct_id: USER }, { $anon_distinct_id: USER }],
  ['$screen', { $screen_name: 'secrets' }, undefined],
  [
    '$screen',
    { $screen_name: 'game', screen: 'date', from_screen: 'games', previous_duration_ms: -5 },
    { $screen_name: 'game', screen: 'game', from_screen: 'games', previous_duration_ms: 0 },
  ],
  ['$screen', { $screen_name: 'game', previous_duration_ms: 1e8 }, { previous_duration_ms: 86_400_000 }],
  ['action_submitted', { action: 'MOOD_SAVE' }, undefined],
  ['activity_metric', { metric: 'completed', material_id: 'wish-cards-dark-1' }, undefined],
  [
    'activity_metric',
    { metric: 'participated', material_id: 'wish-cards-dark-1', material_kind: 'secret' },
    { metric: 'participated', material_id: 'wish-cards-dark-1', material_kind: 'game', can_complete: false },
  ],
  ['activity_metric', { metric: 'view', material_id: 'our-own-game' }, undefined],
  ['material_viewed', { kind: 'note' }, undefined],
  ['milestone', { kind: 'pair_connected' }, { kind: 'pair_connected' }],
])('%s with %j', (event, properties, expected) => {
  const sent = pass(event, properties);
  if (expected) expect(sent).toMatchObject(expected);
  else expect(sent).toBeUndefined();
  expect(JSON.stringify(sent ?? '')).not.toMatch(/Письмо|secret/);
});

test('no more than 120 events leave in a minute, but for those that say who it is', () => {
  time = 0;
  const filter = createAnalyticsFilter(KEY, publicActivity, clock);
  const send = (event: string, $anon_distinct_id = USER) =>
    filter({ event, properties: { $anon_distinct_id } }) !== null;
  time = MINUTE / 2;
  expect(Array.from({ length: 121 }, () => send('app_opened')).lastIndexOf(true)).toBe(119);
  expect(send('$identify')).toBe(true);
  time = MINUTE - 1;
  expect(send('app_opened')).toBe(false);
  time = MINUTE;
  expect(send('app_opened')).toBe(true);
  for (let minute = 2; minute < 40; minute += 1) {
    time = minute * MINUTE;
    for (let event = 0; event < 120; event += 1) send('app_opened');
  }
  expect(send('app_opened')).toBe(false);
  time = 86_400_000;
  expect(send('app_opened')).toBe(true);
});

describe('a crash', () => {
  const frames = [
    { filename: '/data/user/0/app.brenta/files/index.android.bundle?x=1', lineno: 7, colno: 3 },
  ];
  const crash = (value: string, fields: object = {}) => ({
    exception: { values: [{ type: 'TypeError', value, stacktrace: { frames }, ...fields }] },
  });

  test('says where it happened, and not a word of what it was about', () => {
    const sent = pass('$exception', {
      $exception_level: 'fatal',
      $exception_list: crash('Аня is not a function').exception.values,
    });
    const place = 'app:///index.android.bundle';
    expect(sent).toMatchObject({
      $exception_level: 'fatal',
      $exception_fingerprint: JSON.stringify(['pemzo', 'TypeError', place, '', '7']),
      $exception_list: [
        {
          type: 'TypeError',
          value: 'TypeError in Pemzo',
          mechanism: { type: 'generic', handled: true },
          stacktrace: {
            type: 'raw',
            frames: [{ filename: place, abs_path: place, lineno: 7, colno: 3, platform: 'web:javascript' }],
          },
        },
      ],
    });
    expect(JSON.stringify(sent)).not.toMatch(/Аня|data/);
  });

  test('that stands for a diagnostic code is named after it', () => {
    expect(
      pass('$exception', {
        diagnostic_code: 'push_registration_failed',
        $exception_list: crash('push_registration_failed').exception.values,
      }),
    ).toMatchObject({
      diagnostic_code: 'push_registration_failed',
      $exception_fingerprint: 'push_registration_failed',
      $exception_list: [{ value: 'PemzoDiagnostic_push_registration_failed in Pemzo' }],
    });
  });

  test.each([
    ['is the network', crash('Network request failed')],
    ['is somebody who changed their mind', crash('', { type: 'aborterror' })],
    ['comes from nowhere', crash('x', { stacktrace: { frames: [{ filename: 'native' }] } })],
    ['is a message', { ...crash('x'), type: 'transaction' }],
    ['is only a warning', { ...crash('x'), level: 'warning' }],
    ['is empty', { exception: { values: [] } }],
  ])('that %s is not reported', (_what, event) => {
    expect(sanitizedCrashEvent(event)).toBeUndefined();
  });

  test('is reported once in ten minutes, and thirty kinds of them in an hour', () => {
    time = 0;
    const filter = createCrashFilter(clock);
    const report = (type: string) => filter(crash('x', { type })) !== undefined;
    expect([report('A'), report('A')]).toEqual([true, false]);
    time = 5 * MINUTE;
    expect([report('A'), report('B')]).toEqual([false, true]);
    time = 10 * MINUTE;
    expect(report('A')).toBe(true);
    const kinds = Array.from({ length: 30 }, (_, index) => report(`Kind${index}`));
    expect(kinds.filter(Boolean)).toHaveLength(27);
    time = 60 * MINUTE;
    expect(report('Kind29')).toBe(true);
  });
});

test.each([
  ['/home/anna/project/src/cloud/outbox.ts', 'app:///src/cloud/outbox.ts'],
  ['file:///var/x/node_modules/react/index.js#1', 'app:///node_modules/react/index.js'],
  ['/data/user/0/secret/main.jsbundle', 'app:///main.jsbundle'],
  ['/home/anna/diary.txt', undefined],
  ['content://anna/main.js', undefined],
  ['http://10.0.2.2:8787/assets/main.js', undefined],
  ['https://example.com/assets/main.js', undefined],
  ['https://anna:secret@10.0.2.2:8787/assets/main.js', undefined],
  ['https://10.0.2.2:8787/diary/main.js', undefined],
  [
    'https://10.0.2.2:8787/_expo/static/js/web/index-1a.js?a',
    'https://10.0.2.2:8787/_expo/static/js/web/index-1a.js',
  ],
  [7, undefined],
])('the code at %s lies at %s', (path, expected) => {
  expect(new URL(settings.webAddress).host).toBe('10.0.2.2:8787');
  expect(crashCodePath(path)).toBe(expected);
});
