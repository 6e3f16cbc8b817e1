import { spawnSync } from 'node:child_process';
import { isBase64 } from './base64';

test('digits with at most two signs of padding at their end', () => {
  expect(['aZ9+', 'aZ/=', 'aQ=='].filter((text) => !isBase64(text))).toEqual([]);
  expect(['', '==', 'a===', 'a=Q=', 'aQ==\n', 'не то'].filter(isBase64)).toEqual([]);
});

test('a heavy photo passes also in an engine that no longer optimises patterns', () => {
  const check = `console.log((${isBase64})('eHh4'.repeat(5_000_000)))`;
  const { stdout } = spawnSync(process.execPath, ['--no-regexp-optimization', '-e', check]);
  expect(String(stdout)).toContain('true');
});
