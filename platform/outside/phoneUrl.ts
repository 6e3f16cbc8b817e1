import { withAsciiNames } from './asciiNames';

/** Gives the phone the `URL` that browsers have. To be called before anything that reads or compares links. */
export function installPhoneUrl(): void {
  Object.defineProperty(globalThis, 'URL', {
    value: withAsciiNames(globalThis.URL),
    configurable: true,
    writable: true,
  });
}
