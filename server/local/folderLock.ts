import { createHash } from 'node:crypto';
import { once } from 'node:events';
import { realpathSync, rmSync } from 'node:fs';
import { connect, createServer } from 'node:net';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { Problem } from './problem';

/**
 * Keeps a second server out of a folder for as long as this process lives; answers the function that
 * lets go of it.
 *
 * The lock is a listening socket and not a file with a process number: the system closes it however the
 * process ends, so nothing that was killed can block the next start. It lies in the temporary folder
 * because a socket's path may have some hundred characters only.
 */
export async function lockFolder(folder: string): Promise<() => Promise<void>> {
  const name = createHash('sha256').update(realpathSync(folder)).digest('hex').slice(0, 16);
  const path = join(tmpdir(), `brenta-${name}.lock`);

  if (await isAnswered(path)) {
    throw new Problem(`The data folder ${folder} is in use by another running server: end that one first.`);
  }
  rmSync(path, { force: true });

  const server = createServer((socket) => socket.destroy());
  server.listen(path);
  await once(server, 'listening');
  return async () => {
    server.close();
    await once(server, 'close');
  };
}

/** Whether a running server listens at this socket. If the file is missing or refuses the connection, none does. */
function isAnswered(path: string): Promise<boolean> {
  return new Promise((resolve) => {
    const socket = connect(path);
    socket.once('connect', () => {
      socket.destroy();
      resolve(true);
    });
    socket.once('error', (error: NodeJS.ErrnoException) => {
      resolve(error.code !== 'ECONNREFUSED' && error.code !== 'ENOENT');
    });
  });
}
