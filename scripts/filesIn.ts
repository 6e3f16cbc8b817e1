import { existsSync, readdirSync } from 'node:fs';
import { join } from 'node:path';

/** All files of a folder, however deep they lie. */
export function filesIn(folder: string): string[] {
  if (!existsSync(folder)) return [];
  return readdirSync(folder, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map((entry) => join(entry.parentPath, entry.name))
    .sort();
}
