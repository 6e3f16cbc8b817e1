/** Looks for a newer build, which `start` opens. A phone gets new builds from its app store, so it never finds one. */
export async function findNewVersion(): Promise<{ start(): void } | undefined> {
  return undefined;
}
