import { startMemory } from '@/platform/storage/startMemory';
import { storage } from '@/platform/storage/storage';
import { type StoredSnapshot, storedSnapshot } from './snapshotCache';

const lastUser = startMemory('brenta-last-user');

let early: { userId: string; copy: Promise<StoredSnapshot> } | undefined;

/**
 * Begins to read the stored account while the application is still starting. It takes that of the last user, who is
 * most likely the one who opens the application again.
 */
export function beginReadingCopy(): void {
  const userId = lastUser.read();
  if (userId) early = { userId, copy: storedSnapshot(storage, userId) };
}

/**
 * Gives what `beginReadingCopy` has read, but only to the first caller: later, the stored account may be a newer one.
 */
export function takeEarlyCopy(userId: string): Promise<StoredSnapshot> | undefined {
  const copy = early?.userId === userId ? early.copy : undefined;
  early = undefined;
  if (lastUser.read() !== userId) lastUser.write(userId);
  return copy;
}
