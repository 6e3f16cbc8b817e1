// @ts-check
// The embedded database as a server for several processes. Like a pooler in transaction mode, it lends its one
// connection to a client until that client's transaction has ended. Plain JavaScript, as every thread here.
const { readFileSync } = require('node:fs');
const { createServer } = require('node:net');
const { join } = require('node:path');
const { TLSSocket } = require('node:tls');
const { parentPort, workerData: folder } = require('node:worker_threads');
const { PGlite } = require('@electric-sql/pglite');

/** "Authenticated" and "ready for a query". */
const WELCOME = Buffer.from('R\0\0\0\x08\0\0\0\0Z\0\0\0\x05I', 'latin1');

let free = Promise.resolve();

/** Answers how to give the connection back. @type {() => Promise<() => void>} */
function borrow() {
  return new Promise((lend) => {
    free = free.then(() => new Promise((giveBack) => lend(() => giveBack())));
  });
}

/** What a client sends, cut where it waits for an answer. @param {import('node:net').Socket} socket */
async function* questionsOf(socket) {
  let chunks = [Buffer.alloc(0)];
  let end = 0;
  // Joining what has come anew with every chunk would take minutes for the state of years.
  let arrived = 0;
  let needed = 0;
  let welcomed = false;
  for await (const chunk of socket) {
    chunks.push(chunk);
    arrived += chunk.length;
    if (arrived < needed) continue;
    let unread = Buffer.concat(chunks);
    // The first message has only a length, the others a letter before it.
    if (!welcomed && unread.length >= 4 && unread.length >= unread.readInt32BE(0)) {
      unread = unread.subarray(unread.readInt32BE(0));
      welcomed = true;
      socket.write(WELCOME);
    }
    while (welcomed && unread.length >= end + 5 && unread.length > end + unread.readInt32BE(end + 1)) {
      const letter = unread.toString('latin1', end, end + 1);
      end += 1 + unread.readInt32BE(end + 1);
      if (letter === 'X') return;
      if (letter !== 'S' && letter !== 'Q') continue;
      yield unread.subarray(0, end);
      unread = unread.subarray(end);
      end = 0;
    }
    chunks = [unread];
    arrived = unread.length;
    needed = welcomed && arrived >= end + 5 ? end + 1 + unread.readInt32BE(end + 1) : 0;
  }
}

/** @type {(database: PGlite, socket: import('node:net').Socket) => Promise<void>} */
async function attend(database, socket) {
  let giveBack;
  try {
    for await (const question of questionsOf(socket)) {
      giveBack ??= await borrow();
      const answer = Buffer.from(await database.execProtocolRaw(question));
      socket.write(answer);
      // Its last letter says whether a transaction is open.
      if (answer.toString('latin1', answer.length - 1) !== 'I') continue;
      giveBack();
      giveBack = undefined;
    }
  } catch (error) {
    if (!socket.destroyed) throw error;
  }
  if (giveBack) await database.exec('ROLLBACK').then(giveBack);
}

/** What a client begins with that wants to go on encrypted. */
const ENCRYPTION = Buffer.from([0, 0, 0, 8, 4, 210, 22, 47]);
const certificate = readFileSync(join(__dirname, 'certificate.pem'));

PGlite.create(folder).then((database) => {
  const server = createServer({ noDelay: true }, (socket) => {
    socket.once('data', (asked) => {
      // Like a project that enforces it.
      if (!asked.equals(ENCRYPTION)) return socket.destroy();
      socket.write('S');
      return attend(database, new TLSSocket(socket, { isServer: true, key: certificate, cert: certificate }));
    });
  });
  server.listen(0, '127.0.0.1', () => parentPort?.postMessage(server.address()));
});
