import { readdirSync, readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { parseSync, types } from '@babel/core';

const root = dirname(__dirname);
const LENGTH = 100_000;
/** In ms. A linear pattern takes a few; one with quadratic or worse backtracking takes many seconds (ReDoS). */
const LIMIT = 1_000;

/** The patterns in these files read what the sign-in service and the phone say, and never a person's text. */
const ofMachines = /^cloud\/(?:account\/accountErrors|outbox\/outboxItems)\.ts$/;
const ofTests = /\.test\.tsx?$|\/testing\//;

const rooms = ['domain', 'store', 'platform', 'cloud', 'ui', 'media', 'host', 'features', 'shell', 'server'];
const files = rooms
  .flatMap((room) =>
    readdirSync(join(root, room), { recursive: true, encoding: 'utf8' }).map((name) => join(room, name)),
  )
  .filter((file) => /\.tsx?$/.test(file) && !ofTests.test(file) && !ofMachines.test(file));

type Pattern = [place: string, source: string, flags: string];

function patternsIn(file: string): Pattern[] {
  const plugins = ['typescript' as const, ...(file.endsWith('x') ? ['jsx' as const] : [])];
  const tree = parseSync(readFileSync(join(root, file), 'utf8'), {
    configFile: false,
    babelrc: false,
    parserOpts: { plugins },
  });
  const found: Pattern[] = [];
  types.traverseFast(tree as types.Node, (node) => {
    if (node.type === 'RegExpLiteral')
      found.push([`${file}:${node.loc?.start.line}`, node.pattern, node.flags]);
  });
  return found;
}

/** The slowest texts for a pattern repeat letters and words that it contains itself. */
function* hostileTexts(source: string): Generator<string> {
  const words = source.match(/[\p{L}«»]{2,}/gu) ?? [];
  for (const piece of new Set(['а', 'a', '1', ' ', '\n', ...source, ...words])) {
    yield `${piece.repeat(LENGTH / piece.length)}\0`;
  }
}

function processorTime(work: () => void): number {
  const before = process.cpuUsage();
  work();
  return process.cpuUsage(before).user / 1_000;
}

test('no pattern takes long over a text of equal letters, whoever has written it', () => {
  const slow = files.flatMap(patternsIn).flatMap(([place, source, flags]) => {
    const pattern = new RegExp(source, flags);
    for (const text of hostileTexts(source)) {
      const time = processorTime(() => text.replace(pattern, ''));
      if (time > LIMIT)
        return `${place} /${source}/ on ${JSON.stringify(text.slice(0, 12))}… ${Math.round(time)} ms`;
    }
    return [];
  });
  expect(slow).toEqual([]);
});
