/** A newer build that is waiting to be started. A phone gets its builds from its store. */
export async function findNewVersion(): Promise<{ start(): void } | undefined> {
  return undefined;
}
