type Adapter<Lock> = { read: () => Promise<Lock>; lock: (value: Lock) => Promise<void> };

/**
 * A reference-counted lock: the screen stays locked to the target for as long as anybody holds the lease, and then gets
 * its earlier lock back. Locking and unlocking wait for each other, and count the holders only when their turn comes.
 */
export function orientationLease<Lock>({ read, lock }: Adapter<Lock>, target: Lock): () => () => void {
  let holders = 0;
  let before: { lock: Lock } | null = null;
  let queue = Promise.resolve();
  // A step that fails leaves `before` as it was, so the next step tries the same again.
  const then = (step: () => Promise<void>) => {
    queue = queue.then(step).catch(() => {});
  };

  return () => {
    holders += 1;
    then(async () => {
      if (holders === 0 || before) return;
      const current = await read();
      await lock(target);
      before = { lock: current };
    });
    let held = true;
    return () => {
      if (!held) return;
      held = false;
      holders -= 1;
      then(async () => {
        if (holders > 0 || !before) return;
        await lock(before.lock);
        before = null;
      });
    };
  };
}
