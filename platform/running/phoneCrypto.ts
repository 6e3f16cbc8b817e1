import { digest, getRandomValues, randomUUID } from 'expo-crypto';

/**
 * Gives the phone the part of the browser's `crypto` that the application and its cloud client use. Without it
 * the client would protect sign-ins less well, and report no error.
 */
export function installPhoneCrypto(): void {
  if (globalThis.crypto?.subtle) return;
  const crypto = { getRandomValues, randomUUID, subtle: { digest } };
  Object.defineProperty(globalThis, 'crypto', { value: crypto, configurable: true });
}
