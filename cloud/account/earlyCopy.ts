import { startMemory } from '@/platform/storage/startMemory';
import { storage } from '@/platform/storage/storage';
import { type StoredSnapshot, storedSnapshot } from './snapshotCache';

/** Who was here last. */
const lastUser = startMemory('brenta-last-user');

let early: { userId: string; copy: Promise<StoredSnapshot> } | undefined;

/** Most likely the same person opens the application again: what it shows first is read while it is still starting. */
export function beginReadingCopy(): void {
  const userId = lastUser.read();
  if (userId) early = { userId, copy: storedSnapshot(storage, userId) };
}

/** Can be had once. Another window may have written since. */
export function takeEarlyCopy(userId: string): Promise<StoredSnapshot> | undefined {
  const copy = early?.userId === userId ? early.copy : undefined;
  early = undefined;
  if (lastUser.read() !== userId) lastUser.write(userId);
  return copy;
}
