let tail: Promise<void> = Promise.resolve();

/**
 * A mutex for the microphone: first come, first served. Every path must call the returned function, or nobody ever
 * records again.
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
