/*
 * Tries out who may open a data folder: one server at a time, and only if the folder is empty or
 * holds a format that this server can read. Each test starts with an empty temporary folder and
 * writes into it whatever should stand in the way.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { openDataFolder } from './dataFolder';

let folder: string;
beforeEach(() => {
  folder = mkdtempSync(join(tmpdir(), 'brenta-test-'));
});
afterEach(() => rmSync(folder, { recursive: true }));

test('one server at a time has the folder', async () => {
  const first = await openDataFolder(folder);
  await expect(openDataFolder(folder)).rejects.toThrow('in use by another');
  await first.close();
  await (await openDataFolder(folder)).close();
});

test('a server that was killed does not keep the next one out', async () => {
  // The path in `require` counts from the working directory, so the tests have to run from the
  // root of the project.
  const work = `require('./server/local/dataFolder').openDataFolder(${JSON.stringify(folder)}).then(() => console.log('open'))`;
  const killed = spawn(process.execPath, ['--import', 'tsx', '-e', work], {
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  // The child prints only after it has the folder, so its first output means that the lock is
  // held.
  await once(killed.stdout, 'data');
  await expect(openDataFolder(folder)).rejects.toThrow('in use by another');
  killed.kill('SIGKILL');
  // `kill` only sends the signal. Until the process is gone, its lock may still stand.
  await once(killed, 'exit');
  await (await openDataFolder(folder)).close();
});

test.each([
  ['other files', 'letter.txt', 'Dear …', 'damaged or not ours'],
  ['half a file', 'format', '', 'damaged or not ours'],
  ['a newer format', 'format', '1000', 'newer version'],
])('%s in the folder are left alone', async (_, file, content, problem) => {
  writeFileSync(join(folder, file), content);
  await expect(openDataFolder(folder)).rejects.toThrow(problem);
  // The failed attempt has released the folder: the second one doesn't say that it is in use.
  await expect(openDataFolder(folder)).rejects.toThrow(problem);
});

test('a file in the place of the folder is named as the reason', async () => {
  const path = join(folder, 'data');
  writeFileSync(path, '');
  await expect(openDataFolder(path)).rejects.toThrow(`${path} cannot be used: a file stands in its place`);
  // Making a folder below a file fails with another code than making one in its place (ENOTDIR,
  // not EEXIST), and both must give this reason.
  await expect(openDataFolder(join(path, 'deeper'))).rejects.toThrow('a file stands in its place');
});
