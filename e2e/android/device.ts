import { runInThisContext } from 'node:vm';
import WebSocket from 'ws';

/**
 * Gives the application what the preset leaves out: a network that works. To be called
 * before it is loaded. The returned function takes the battery out: nothing of it runs any more.
 */
export function switchOn(server: string): () => void {
  process.env.EXPO_PUBLIC_CLOUD_SERVER = server;

  const sockets: WebSocket[] = [];
  const timers: NodeJS.Timeout[] = [];
  let on = true;
  const noted =
    (start: (work: () => void, time?: number, ...values: unknown[]) => unknown) =>
    (...timer: Parameters<typeof start>) => {
      const started = start(...timer) as NodeJS.Timeout;
      if (on) timers.push(started);
      else clearTimeout(started);
      return started;
    };

  Object.assign(globalThis, {
    // The preset's own is the phone's, without the half that does the work. Node's lives outside the sandbox.
    fetch: runInThisContext('fetch'),
    WebSocket: class extends WebSocket {
      constructor(address: string, protocols?: string | string[]) {
        super(address, protocols);
        sockets.push(this);
      }
    },
    setTimeout: noted(setTimeout),
    setInterval: noted(setInterval),
  });

  return () => {
    on = false;
    for (const timer of timers) clearTimeout(timer);
    for (const socket of sockets) socket.terminate();
  };
}
