/*
 * Runs the project's real linter on small made-up files and checks what it says about each. The
 * cases and the probes, one for each folder of the rooms, are gathered while this module loads.
 * `beforeAll` writes them all into one temporary checkout, lints it a single time and keeps the
 * report as lines. The tests only search that report, so they can run in any order after it.
 */
import { spawnSync } from 'node:child_process';
import { copyFileSync, mkdirSync, mkdtempSync, readdirSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';

const root = dirname(__dirname);
const uses = (module: string) => `import '${module}';`;

/** A file, what it says, and a part of the linter's complaint, if there must be one. */
type Case = [file: string, code: string, complaint?: string];

/**
 * A file name may stand in just one case of all the tables: they share one checkout, and a later
 * file would overwrite an earlier one. The last two cases need each other, since neither makes a
 * cycle alone.
 */
const imports: Case[] = [
  ['domain/base/a.ts', uses('@/store/reducer'), 'domain/ may not use store/'],
  ['domain/base/b.ts', uses('@/domain/pair/persons')],
  ['store/a.ts', "export type { A } from '@/platform/files/files';", 'store/ may not use platform/'],
  ['platform/a.ts', "import('@/cloud/deviceCloud');", 'platform/ may not use cloud/'],
  ['cloud/a.ts', uses('@/ui/notices/queue')],
  ['cloud/b.ts', uses('@/ui/kit/Button'), 'cloud/ may not use ui/'],
  ['cloud/media/a.ts', uses('@/media/photos/keepPhoto'), 'cloud/ may not use media/'],
  ['ui/notices/a.ts', uses('@/ui/kit/Button'), 'ui/notices/ may not use ui/'],
  ['ui/kit/a.ts', uses('@/host/device'), 'ui/ may not use host/'],
  ['media/a.ts', uses('@/ui/kit/Button')],
  ['host/a.ts', uses('@/features/space/Space'), 'host/ may not use features/space/'],
  ['features/games/a.ts', uses('@/features/activities/deck/Deck')],
  ['features/games/ui/a.ts', uses('@/features/dialogue/Chat'), 'games/ may not use features/dialogue/'],
  ['features/catalogue/a.ts', uses('@/shell/Root'), 'features/catalogue/ may not use shell/'],
  ['shell/a.ts', uses('@/features/catalogue/Catalogue')],
  ['shell/b.ts', uses('@/server/local/backEnd'), 'shell/ may not use server/'],
  ['server/local/a.ts', uses('@/platform/settings'), 'server/ may not use platform/'],
  ['ui/kit/b.ts', "require('@/assets/icon.png');"],
  ['ui/kit/c.ts', uses('@/assets/source/paint'), 'ui/ may not use assets/source/'],
  ['domain/base/c.ts', "require('@/assets/icon.png');", 'domain/ may not use assets/'],
  ['cloud/a.test.ts', uses('@/server/testing/testServer')],
  ['cloud/testing/a.ts', uses('@/server/testing/testServer')],
  ['e2e/a.ts', uses('@/shell/Root')],
  ['ui/kit/d.ts', uses('../tokens'), 'imported as @/room/'],
  ['ui/kit/d.test.ts', uses('..'), 'imported as @/room/'],
  ['ui/kit/e.ts', uses('@/ui/../shell/Root'), 'imported as @/room/'],
  ['store/hen.ts', "export type { Egg } from '@/store/egg';\nexport type Hen = 1;", 'cycle'],
  ['store/egg.ts', "export type { Hen } from './hen';\nexport type Egg = 1;", 'cycle'],
];

/**
 * The linter only reads this code and nothing runs it, so `list`, `key` and `text` need not exist.
 */
const lacking = [
  'list.toSorted()',
  'list?.toSorted()',
  'Object.groupBy(list, key)',
  'Map.groupBy(list, key)',
  'Array.fromAsync(list)',
  'Promise.withResolvers<void>()',
  'Promise.try(work)',
  'RegExp.escape(text)',
  'map\n  .values()\n  .filter(wanted)',
  'text.matchAll(word).toArray()',
  'Iterator.from(list)',
  '/a/gv.test(text)',
  "new RegExp(text, 'v')",
  "new Intl.PluralRules('ru')",
  "text.toLocaleLowerCase('ru-RU')",
  'text.toLocaleUpperCase()',
];
/**
 * Code that looks much like the calls above and must pass: `.map` on a real array, `Objects`
 * instead of `Object`, and a `v` that is the pattern and not a flag.
 */
const present = [
  '[...map.values()].map(work)',
  'Object.keys(a).map(work)',
  'Objects.groupBy(a)',
  'new Intl.Collator()',
  '/v/u.test(a)',
];
/**
 * The same `toSorted()` that gets a complaint in domain/ must get none in these places.
 */
const elsewhere = ['server/e.ts', 'platform/e.web.ts', 'ui/e.test.tsx', 'store/testing/e.ts', 'scripts/e.ts'];
/**
 * The index gives each snippet a file of its own: the first one above becomes
 * `domain/lacking0.ts`.
 */
const engine: Case[] = [
  ...lacking.map((code, i): Case => [`domain/lacking${i}.ts`, code, "phone's engine"]),
  ...present.map((code, i): Case => [`domain/present${i}.ts`, code]),
  ...elsewhere.map((file): Case => [file, 'list.toSorted()']),
];
/**
 * Reading the present time is what draws the complaint. `new Date(0)` is given its time, so it
 * passes even in domain/.
 */
const clocks: Case[] = [
  ['store/clock0.ts', 'Date.now()', 'Whose clock?'],
  ['features/clock1.tsx', 'new Date()', 'Whose clock?'],
  ['domain/clock2.ts', 'new Date(0)'],
  ['server/clock3.ts', 'Date.now()'],
];

/** Every folder of every room. One that has the name of another room must not be taken for that room. */
const folders = ['domain', 'store', 'platform', 'cloud', 'ui', 'media', 'host', 'features', 'shell', 'server']
  .flatMap((room) => readdirSync(join(root, room), { recursive: true }).map((path) => `${room}/${path}`))
  .filter((path) => /\.tsx?$/.test(path) && !path.includes('/testing/'))
  .map((path) => dirname(path));
/**
 * `ui/notices` and each folder right below features/ count as rooms of their own, so the pattern
 * tries them before the plain first folder: `features/space/notes` gives `features/space`,
 * `ui/kit` gives `ui`. The `::` ties the room to the start of the message, so a complaint that
 * names a longer path ending in the same room does not match.
 */
const probes = [...new Set(folders)].map((folder): Case => {
  const room = folder.match(/^(ui\/notices|features\/[^/]+|[^/]+)/)?.[0];
  return [`${folder}/probe.ts`, uses('@/e2e/harness/people'), `::${room}/ may not use e2e/`];
});

const scratch = mkdtempSync(join(tmpdir(), 'lint-'));
/** The project's copy lies in folders that have the names of rooms, which must not matter. */
const checkout = join(scratch, 'media/testing/server/ui');
/**
 * Empty until `beforeAll` has run, so only the body of a test may read it.
 */
let report: string[] = [];

beforeAll(() => {
  for (const [file, code] of [...imports, ...engine, ...clocks, ...probes]) {
    mkdirSync(dirname(join(checkout, file)), { recursive: true });
    writeFileSync(join(checkout, file), code);
  }
  // The rules under test are the project's own, copied as they are now.
  for (const file of [
    'biome.json',
    'rooms.grit',
    'engine.grit',
    'clocks.grit',
    'tsconfig.json',
    'package.json',
    '.gitignore',
  ]) {
    copyFileSync(join(root, file), join(checkout, file));
  }
  // With the usual limit on diagnostics the report would be cut short, and later cases would seem
  // to have no complaint.
  const options = ['lint', '--reporter=github', '--max-diagnostics=none'];
  const biome = join(root, 'node_modules/.bin/biome');
  // The exit status is left aside: many cases are meant to fail, so only the printed lines count.
  report = spawnSync(biome, options, { cwd: checkout, encoding: 'utf8' }).stdout.split('\n');
});
afterAll(() => rmSync(scratch, { recursive: true }));

/**
 * The comma ends the path in the report. Without it, a search for `a.ts` would also find `a.tsx`.
 */
const complaintsAbout = (file: string) => report.filter((line) => line.includes(`${join(checkout, file)},`));

test.each([...imports, ...engine, ...clocks].map(([file, code, complaint]) => ({ file, code, complaint })))(
  '$file: $code',
  ({ file, complaint }) => {
    // The lists must match in length too: a case with a complaint gets exactly one line, and a
    // case without one gets none.
    expect(complaintsAbout(file)).toEqual(complaint ? [expect.stringContaining(complaint)] : []);
  },
);

test('every folder is known by its room', () => {
  // A folder with no line at all counts as mistaken too, because `undefined` is negated here.
  const mistaken = probes.filter(
    ([file, , complaint = '']) => !complaintsAbout(file)[0]?.includes(complaint),
  );
  expect(mistaken).toEqual([]);
});
