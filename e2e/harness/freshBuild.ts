import { spawnSync } from 'node:child_process';

export type Build = 'web' | 'gallery';

/** Builds the application or the gallery again, if anything has changed since the last time. */
export function freshBuild(build: Build) {
  const { status } = spawnSync('npm', ['run', '--silent', `build:${build}`], {
    stdio: ['ignore', 'ignore', 'inherit'],
  });
  if (status !== 0) throw new Error(`"npm run build:${build}" has failed.`);
}
