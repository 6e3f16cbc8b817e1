import { accessSync, constants, mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { lockFolder } from './folderLock';
import { Problem } from './problem';

/** The format of the data folder. It gets a higher number when older servers can't read what newer ones write. */
const FORMAT = 2;

export type DataFolder = { path: string; close: () => Promise<void> };

/**
 * Opens the folder that holds everything the server remembers, and makes it at the first start.
 * Each part of the server has a folder of its own in it. The file "format" shows that the data folder is ours, and
 * which servers can read it.
 */
export async function openDataFolder(path: string): Promise<DataFolder> {
  try {
    mkdirSync(path, { recursive: true });
    accessSync(path, constants.R_OK | constants.W_OK | constants.X_OK);
  } catch (error) {
    throw new Problem(`The data folder ${path} cannot be used: ${reasonOf(error)}.`);
  }
  const unlock = await lockFolder(path);
  try {
    checkFormat(path);
  } catch (error) {
    await unlock();
    throw error;
  }
  return { path, close: unlock };
}

function reasonOf(error: unknown): string {
  const { code, message } = error as NodeJS.ErrnoException;
  if (code === 'EACCES' || code === 'EPERM') return 'there is no right to write there';
  if (code === 'EROFS') return 'the disk is read-only';
  if (code === 'EEXIST' || code === 'ENOTDIR') return 'a file stands in its place';
  return message;
}

function checkFormat(path: string) {
  const file = join(path, 'format');
  if (readdirSync(path).length === 0) {
    writeFileSync(file, `${FORMAT}\n`);
    return;
  }
  const format = readFormat(file);
  if (format === null) {
    throw new Problem(
      `The data folder ${path} is damaged or not ours, since its file "format" cannot be read: ` +
        'restore it from a copy, or move it away to start afresh.',
    );
  }
  if (format > FORMAT) {
    throw new Problem(`The data folder ${path} was written by a newer version: update this one first.`);
  }
  if (format < FORMAT) writeFileSync(file, `${FORMAT}\n`);
}

function readFormat(file: string): number | null {
  try {
    const text = readFileSync(file, 'utf8').trim();
    return /^[1-9]\d*$/.test(text) ? Number(text) : null;
  } catch {
    return null;
  }
}
