/*
 * Runs the start script as a process of its own against a taken port, and checks its error output
 * and exit status.
 */
import { spawnSync } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { type AddressInfo, createServer } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

test('what stands in the way of a start is said in one sentence, without a stack trace', async () => {
  const other = createServer();
  // Port 0 lets the system choose a free port, which stays taken until `other` is closed.
  await once(other.listen(0, '127.0.0.1'), 'listening');
  const { port } = other.address() as AddressInfo;
  const folder = mkdtempSync(join(tmpdir(), 'brenta-test-'));

  const start = spawnSync(process.execPath, ['--import', 'tsx', 'scripts/start.ts'], {
    env: { ...process.env, PORT: String(port), DATA_FOLDER: folder },
    encoding: 'utf8',
  });
  other.close();
  rmSync(folder, { recursive: true });

  // The pattern spans the whole output, so one further line would fail it.
  expect(start.stderr).toMatch(/^Port \d+ is taken: .*\.\n$/);
  expect(start.status).toBe(1);
});
