let tail: Promise<void> = Promise.resolve();

/**
 * Waits for the turn at the microphone: first come, first served. Every path must call the function it is given,
 * or nobody ever records again.
 */
export async function acquireVoiceCapture(): Promise<() => void> {
  const before = tail;
  let release = () => {};
  tail = new Promise((resolve) => {
    release = resolve;
  });
  await before;
  return release;
}
