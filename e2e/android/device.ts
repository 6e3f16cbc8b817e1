import { runInThisContext } from 'node:vm';
import { File, Paths } from 'expo-file-system';
import { NativeModules } from 'react-native';
import WebSocket from 'ws';
import { samplePicture } from '@/e2e/harness/files';

/**
 * Gives the application what Jest's preset for phones leaves out: a network that works, and a picture in the library.
 * To be called before the application is loaded. The returned function ends its timers and connections.
 */
export function switchOn(server: string): () => void {
  process.env.EXPO_PUBLIC_CLOUD_SERVER = server;
  // Jest's preset says that this is Expo Go, in which the application does without notifications.
  jest.doMock('expo', () => ({ ...jest.requireActual('expo'), isRunningInExpoGo: () => false }));
  jest.doMock('expo-image-picker', () => ({
    ...jest.requireActual('expo-image-picker'),
    launchImageLibraryAsync: async () => ({ assets: [choosePicture()] }),
  }));

  // No picture can be decoded in these tests. With this size each counts as small, and isn't scaled down.
  jest.doMock('@/platform/files/pictures', () => ({
    ...jest.requireActual('@/platform/files/pictures'),
    withPicture: (_address: string, work: (size: object) => unknown) => work({ width: 480, height: 640 }),
  }));
  NativeModules.RNSVGSvgViewModule.toDataURL = (_view: number, _size: unknown, take: (png: string) => void) =>
    take(samplePicture().buffer.toString('base64'));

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
    // The `fetch` of Jest's preset needs native code. So this takes Node's own, from outside the sandbox of the test.
    fetch: runInThisContext('fetch'),
    XMLHttpRequest: undefined,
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

function choosePicture() {
  const { buffer, mimeType, name } = samplePicture();
  const file = new File(Paths.cache, name);
  file.write(new Uint8Array(buffer));
  return { uri: file.uri, mimeType };
}
