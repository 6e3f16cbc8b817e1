import { execFileSync } from 'node:child_process';
import {
  addDays,
  askDeviceZone,
  currentTimeZone,
  dayStamp,
  formatLocal,
  localClock,
  localParts,
  noonOfDay,
  startFromLastZone,
  timeOnDay,
  utcOffset,
  validTimeZone,
  withTimeZone,
} from './localTime';

const at = (text: string) => Date.parse(text);

test.each([
  // Offsets of half an hour and of 45 minutes, around New Year.
  ['Asia/Kolkata', '2026-12-31T18:29:59Z', '2026-12-31 23:59', 330],
  ['Asia/Kolkata', '2026-12-31T18:30:00Z', '2027-01-01 00:00', 330],
  ['Asia/Kathmandu', '2026-12-31T18:15:00Z', '2027-01-01 00:00', 345],
  ['Pacific/Chatham', '2026-12-31T10:15:00Z', '2027-01-01 00:00', 825],
  ['America/St_Johns', '2027-01-01T03:29:00Z', '2026-12-31 23:59', -210],
  // The minutes around both changes of the clocks; Lord Howe moves them by half an hour only.
  ['Europe/Berlin', '2026-03-29T00:59:59.999Z', '2026-03-29 01:59', 60],
  ['Europe/Berlin', '2026-03-29T01:00:00Z', '2026-03-29 03:00', 120],
  ['Europe/Berlin', '2026-10-25T00:59:59.999Z', '2026-10-25 02:59', 120],
  ['Europe/Berlin', '2026-10-25T01:00:00Z', '2026-10-25 02:00', 60],
  ['Australia/Lord_Howe', '2026-04-04T14:59:59Z', '2026-04-05 01:59', 660],
  ['Australia/Lord_Howe', '2026-04-04T15:00:00Z', '2026-04-05 01:30', 630],
  // Before 1970, before there were zones, and far ahead.
  ['Europe/Moscow', '1969-12-31T21:00:00Z', '1970-01-01 00:00', 180],
  ['Europe/Moscow', '1961-04-12T06:07:00Z', '1961-04-12 09:07', 180],
  ['Europe/Moscow', '1612-11-04T12:00:00Z', '1612-11-04 14:30', 150 + 17 / 60],
  ['America/New_York', '2399-07-04T04:00:00Z', '2399-07-04 00:00', -240],
])('%s at %s reads %s', (zone, time, shown, offset) => {
  withTimeZone(zone, () => {
    expect(`${dayStamp(at(time))} ${localClock(at(time))}`).toBe(shown);
    expect(utcOffset(at(time))).toBe(offset);
  });
});

test.each([
  ['an ordinary time', 'Asia/Kathmandu', '2026-03-29', '06:00', '2026-03-29T00:15:00Z'],
  ['a skipped time moves on', 'Europe/Berlin', '2026-03-29', '02:30', '2026-03-29T01:30:00Z'],
  ['a skipped midnight stays on its day', 'America/Havana', '2026-03-08', '00:00', '2026-03-08T05:00:00Z'],
  ['the first of two', 'Europe/Berlin', '2026-10-25', '02:30', '2026-10-25T00:30:00Z'],
  ['the first of two, in the west', 'America/New_York', '2026-11-01', '01:30', '2026-11-01T05:30:00Z'],
  ['just after the second', 'Europe/Berlin', '2026-10-25', '03:00', '2026-10-25T02:00:00Z'],
  ['a change of half an hour', 'Australia/Lord_Howe', '2026-10-04', '02:15', '2026-10-03T15:45:00Z'],
])('the time of a clock on a day: %s', (_, zone, day, clock, time) => {
  expect(withTimeZone(zone, () => new Date(timeOnDay(day, clock)).toISOString())).toBe(
    new Date(time).toISOString(),
  );
});

test('noon names its day, in every zone and season', () => {
  for (const zone of ['Europe/Berlin', 'Pacific/Kiritimati', 'Pacific/Pago_Pago', 'America/Sao_Paulo']) {
    withTimeZone(zone, () => {
      let day = '2015-12-30';
      for (let count = 0; count < 1200; count += 1, day = addDays(day, 1)) {
        expect(dayStamp(noonOfDay(day))).toBe(day);
      }
      expect(day).toBe('2019-04-13');
    });
  }
  // Samoa went over the date line and had no 30 December in 2011.
  expect(withTimeZone('Pacific/Apia', () => dayStamp(noonOfDay('2011-12-30')))).toBe('2011-12-31');
});

test('leap days, early years, and texts that are no days', () => {
  withTimeZone('Europe/Moscow', () => {
    const lastOfFebruary = timeOnDay('2024-02-29', '05:59');
    expect(localParts(lastOfFebruary)).toMatchObject({ year: 2024, month: 2, day: 29, weekday: 4, hour: 5 });
    expect(dayStamp(noonOfDay('0044-03-15'))).toBe('0044-03-15');
    expect(addDays('2024-03-01', -1)).toBe('2024-02-29');
    expect([noonOfDay('завтра'), timeOnDay('2024-03-01', '9:00')]).toEqual([NaN, NaN]);
    expect([dayStamp(NaN), localClock(Infinity), formatLocal(NaN, {}), addDays('', 1)]).toEqual([
      '',
      '',
      '',
      '',
    ]);
    expect(localParts(NaN).hour).toBeNaN();
  });
});

test('a chosen zone holds for one call, also when calls are nested or throw', () => {
  const device = currentTimeZone();
  withTimeZone('Asia/Tokyo', () => {
    expect(() =>
      withTimeZone('Asia/Kolkata', () => {
        expect(currentTimeZone()).toBe('Asia/Kolkata');
        throw new Error('work failed');
      }),
    ).toThrow('work failed');
    expect(utcOffset(0)).toBe(540);
  });
  expect(currentTimeZone()).toBe(device);
  for (const unknown of ['Europe/Atlantis', '', 'constructor']) {
    expect(validTimeZone(unknown)).toBe(false);
    expect(withTimeZone(unknown, () => [currentTimeZone(), localClock(0)])).toEqual(['UTC', '00:00']);
  }
  expect([validTimeZone('Europe/Moscow'), validTimeZone(undefined)]).toEqual([true, false]);
});

test('Russian texts follow the zone in force', () => {
  const time = at('2026-12-31T21:30:00Z');
  const options = { day: 'numeric', month: 'long', weekday: 'short' } as const;
  expect(withTimeZone('UTC', () => formatLocal(time, options))).toBe('чт, 31 декабря');
  expect(withTimeZone('Europe/Moscow', () => formatLocal(time, options))).toBe('пт, 1 января');
});

test('the platform is seldom asked for offsets', () => {
  const asked = jest.spyOn(Intl.DateTimeFormat.prototype as { format: object }, 'format', 'get');
  withTimeZone('America/Asuncion', () => {
    for (let hour = 0; hour < 365 * 24; hour += 1) localParts(at('2031-01-01T00:00:00Z') + hour * 3_600_000);
  });
  expect(asked.mock.calls.length).toBeLessThan(250);
  asked.mockRestore();
});

test('a start goes by the last name of the zone while the clocks agree, and asks later', () => {
  const asked = jest.spyOn(Intl.DateTimeFormat.prototype, 'resolvedOptions');
  const clocks = (offset: number) => Array(12).fill(offset).join();
  let kept = `Africa/Accra ${clocks(0)}`;
  const write = (text: string) => {
    kept = text;
  };
  const memory = { read: () => kept, write };
  startFromLastZone(memory);
  expect([currentTimeZone(), asked.mock.calls.length]).toEqual(['Africa/Accra', 0]);
  askDeviceZone();
  expect([currentTimeZone(), kept]).toEqual(['UTC', `UTC ${clocks(0)}`]);

  kept = `Europe/Moscow ${clocks(180)}`;
  startFromLastZone(memory);
  expect(currentTimeZone()).toBe('UTC');
  asked.mockRestore();
});

test('a phone in a zone reads the same as the back end for that zone, and notices when it moves', () => {
  // The tests' own process can't change its zone, so another one does.
  const script = `
    const local = require('./domain/base/localTime.ts');
    const read = (time) => {
      const [day, clock] = [local.dayStamp(time), local.localClock(time)];
      return [clock, local.utcOffset(time), local.timeOnDay(day, clock)];
    };
    const differences = [];
    for (const zone of ['Europe/Berlin', 'Australia/Eucla', 'America/St_Johns', 'Africa/Monrovia']) {
      process.env.TZ = zone;
      if (local.currentTimeZone() !== zone) differences.push(zone + ' is called ' + local.currentTimeZone());
      for (let time = -3e12; time < 5e12; time += 1.7e9 + 123_457) {
        const device = read(time).join();
        const named = local.withTimeZone(zone, () => read(time)).join();
        if (device !== named) differences.push([zone, time, device, named].join(' '));
      }
    }
    console.log(JSON.stringify(differences.slice(0, 5)));`;
  const output = execFileSync(process.execPath, ['--require', 'tsx/cjs', '--eval', script], {
    encoding: 'utf8',
  });
  expect(JSON.parse(output)).toEqual([]);
});
