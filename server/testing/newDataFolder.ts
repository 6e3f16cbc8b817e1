import { createHash } from 'node:crypto';
import { cpSync, existsSync, mkdtempSync, readdirSync, readFileSync, renameSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { openDatabase } from '@/server/local/database';
import { openDataFolder } from '@/server/local/dataFolder';

const MIGRATIONS = join(__dirname, '../functions/migrations');

/**
 * A data folder as the first start would make it. Making a database takes some seconds, so it is made once for
 * each version of its tables, and copied from then on.
 */
export async function newDataFolder(): Promise<string> {
  const folder = mkdtempSync(join(tmpdir(), 'brenta-data-'));
  cpSync(await template(), folder, { recursive: true });
  return folder;
}

async function template(): Promise<string> {
  const version = createHash('sha256');
  for (const file of readdirSync(MIGRATIONS).sort()) version.update(readFileSync(join(MIGRATIONS, file)));
  const path = join(tmpdir(), `brenta-template-${version.digest('hex').slice(0, 12)}`);
  if (existsSync(path)) return path;

  const making = mkdtempSync(`${path}-`);
  const data = await openDataFolder(making);
  await (await openDatabase(join(making, 'database'))).close();
  await data.close();
  try {
    renameSync(making, path);
  } catch {
    // Another test was faster.
    rmSync(making, { recursive: true });
  }
  return path;
}
