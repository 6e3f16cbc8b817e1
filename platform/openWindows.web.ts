const NAME = 'brenta-window';

/** Each window holds its share of a lock until it is closed. */
export function noteWindow(): () => Promise<boolean> {
  // A page that came over plain http has none.
  const locks: LockManager | undefined = navigator.locks;
  locks?.request(NAME, { mode: 'shared' }, () => new Promise(() => {})).catch(() => {});
  return async () => {
    const { held = [] } = (await locks?.query()) ?? {};
    return held.filter(({ name }) => name === NAME).length === 1;
  };
}
