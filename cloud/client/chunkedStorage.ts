import { serverNow } from '@/domain/base/clocks';
import { createTurnsByKey } from '@/domain/base/turns';
import { readPatiently } from '@/platform/storage/lastingStorage';
import { type KeyValueStore, UNREADABLE } from '@/platform/storage/storageTypes';

/** Which chunks make up a value: their keys hold the generation `g`, and there are `n` of them. */
type Manifest = { g: string; n: number };

const MOST_CHUNKS = 255;
/** Patient looks, some 10 s in all. A phone that can't decipher something for so long has lost its key, and won't ever. */
const LOOKS = 14;

/**
 * A storage for texts of any length over one that takes only short ones. Readers see the old value or the
 * new one, whole: chunks are never overwritten, and the manifest is changed last.
 */
export function chunkedStorage(store: KeyValueStore, maxBytes = 1600): KeyValueStore {
  /** The old chunks are removed after a write, while somebody might still be reading them. */
  const inTurn = createTurnsByKey();
  /** By key, what was read last. Chunks never change, so that the manifest alone tells whether it still holds. */
  const known = new Map<string, Manifest & { value: string }>();
  /** By entry, how often in a row it couldn't be read. */
  const unreadable = new Map<string, number>();

  const chunkKeys = (key: string, { g, n }: Manifest) =>
    Array.from({ length: n }, (_, i) => `${key}.${g}.${i}`);

  /**
   * An entry of the value that is kept under `key`. A busy keystore is waited for: whoever can't be recognised right now
   * isn't signed out. It fails for a value that was there before. Any other counts as none in the end, and whoever has
   * lost their session that way can sign in anew.
   */
  async function readEntry(name: string, key: string): Promise<string | null> {
    while (true) {
      const text = await readPatiently(() => store.getItem(name), null);
      if (text !== UNREADABLE) {
        unreadable.delete(name);
        return text;
      }
      if (known.has(key)) throw new Error('AUTH_TIMEOUT');
      const looks = (unreadable.get(name) ?? 0) + 1;
      unreadable.set(name, looks);
      if (looks >= LOOKS) return null;
    }
  }

  const readManifest = async (key: string) => parseManifest(await readEntry(key, key));
  /** For whoever is about to replace or remove it. */
  const lastManifest = (key: string) => readManifest(key).catch(() => known.get(key));
  const removeChunks = async (key: string, manifest: Manifest | undefined) => {
    if (manifest) await Promise.allSettled(chunkKeys(key, manifest).map((name) => store.removeItem(name)));
  };

  async function read(key: string): Promise<string | null> {
    let manifest = await readManifest(key);
    while (manifest) {
      const last = known.get(key);
      if (last?.g === manifest.g) return last.value;
      const chunks = await Promise.all(chunkKeys(key, manifest).map((name) => readEntry(name, key)));
      if (chunks.every((chunk) => chunk !== null)) {
        const value = chunks.join('');
        known.set(key, { ...manifest, value });
        return value;
      }
      // Another window of the browser may have written meanwhile.
      const newer = await readManifest(key);
      if (newer?.g === manifest.g) return null;
      manifest = newer;
    }
    return null;
  }

  async function write(key: string, value: string): Promise<void> {
    const previous = await lastManifest(key);
    const chunks = split(value, maxBytes);
    if (chunks.length > MOST_CHUNKS) throw new Error('Session too large');
    const generation = serverNow().toString(36) + Math.random().toString(36).slice(2);
    const manifest = { g: generation, n: chunks.length };
    const names = chunkKeys(key, manifest);
    const writes = await Promise.allSettled(chunks.map((chunk, i) => store.setItem(names[i] ?? '', chunk)));
    try {
      for (const result of writes) if (result.status === 'rejected') throw result.reason;
      await store.setItem(key, JSON.stringify(manifest));
    } catch (error) {
      // A phone that had no room may keep the refused manifest in mind, and write it with whatever comes next.
      if (previous) await store.setItem(key, JSON.stringify(previous)).catch(() => {});
      await removeChunks(key, manifest);
      throw error;
    }
    known.set(key, { ...manifest, value });
    await removeChunks(key, previous);
  }

  async function remove(key: string): Promise<void> {
    const manifest = await lastManifest(key);
    await store.removeItem(key);
    known.delete(key);
    await removeChunks(key, manifest);
  }

  return {
    getItem: (key) => inTurn(key, () => read(key)),
    setItem: (key, value) => inTurn(key, () => write(key, value)),
    removeItem: (key) => inTurn(key, () => remove(key)),
  };
}

function parseManifest(text: string | null): Manifest | undefined {
  try {
    const { g, n } = JSON.parse(text || 'null') ?? {};
    if (typeof g === 'string' && Number.isInteger(n) && n > 0 && n <= MOST_CHUNKS) return { g, n };
  } catch {
    // Not a manifest.
  }
  return undefined;
}

/** Cuts between characters, so that each piece can be written as UTF-8. */
function split(value: string, maxBytes: number): string[] {
  const chunks: string[] = [];
  let chunk = '';
  let size = 0;
  for (const character of value) {
    const bytes = utf8Length(character.codePointAt(0) ?? 0);
    if (chunk && size + bytes > maxBytes) {
      chunks.push(chunk);
      chunk = '';
      size = 0;
    }
    chunk += character;
    size += bytes;
  }
  return [...chunks, chunk];
}

function utf8Length(codePoint: number): number {
  if (codePoint <= 0x7f) return 1;
  if (codePoint <= 0x7ff) return 2;
  return codePoint <= 0xffff ? 3 : 4;
}
