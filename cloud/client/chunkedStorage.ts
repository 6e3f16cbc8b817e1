import { serverNow } from '@/domain/base/clocks';
import { createTurnsByKey } from '@/domain/base/turns';
import { readPatiently } from '@/platform/storage/lastingStorage';
import { type KeyValueStore, UNREADABLE } from '@/platform/storage/storageTypes';

/** Which chunks make up a value: their keys hold the generation `g`, and there are `n` of them. */
type Manifest = { g: string; n: number };

const MOST_CHUNKS = 255;
/**
 * How often an entry is read in vain before it counts as missing, some 10 s in all. A phone that can't decipher an
 * entry for so long has lost the key to it.
 */
const LOOKS = 14;

/**
 * Stores texts of any length in `store`, which takes only short ones: each text is cut into chunks, and a manifest
 * names them. A reader gets either the whole old text or the whole new one, since chunks are never overwritten, and the
 * manifest is changed last.
 */
export function chunkedStorage(store: KeyValueStore, maxBytes = 1600): KeyValueStore {
  /** Reads and writes of a value take turns, because a write removes the old chunks. */
  const inTurn = createTurnsByKey();
  /** By key, the value that was read last. Chunks never change, so it is good as long as the manifest is the same. */
  const known = new Map<string, Manifest & { value: string }>();
  /** By entry, how often in a row it couldn't be read. */
  const unreadable = new Map<string, number>();

  const chunkKeys = (key: string, { g, n }: Manifest) =>
    Array.from({ length: n }, (_, i) => `${key}.${g}.${i}`);

  /**
   * Reads the manifest or a chunk of the value under `key`, which is mostly the person's session. Sometimes a phone
   * can't decipher an entry for a while. If the value was read before, this fails then, since a missing session would
   * sign the person out. Otherwise the entry counts as missing after `LOOKS` tries.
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
  /** The manifest of the value that is about to be replaced or removed. Its chunks have to go as well. */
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
      // Another window of the browser may have replaced the value meanwhile, and removed these chunks.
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
      // When the phone had no room for the new manifest, its storage may still write it later. So the former one is put
      // back in its place.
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
    // What isn't a manifest counts as a missing value.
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
