type Entry = { close: () => void; depth: number };

/** What the back key can close, oldest first. */
const entries: Entry[] = [];

/** Has the back key close a layer by `close`, until the returned function is called. */
export function registerAndroidBack(close: () => void, depth = 0): () => void {
  const entry = { close, depth };
  entries.push(entry);
  return () => {
    const index = entries.indexOf(entry);
    if (index >= 0) entries.splice(index, 1);
  };
}

type Keyboard = { isVisible: () => boolean; dismiss: () => void };

/**
 * Decides what one press of the back key does: it puts an open keyboard away, or closes the deepest layer, and
 * among layers of the same depth the latest. Answers false when there is nothing to close.
 */
export function dispatchAndroidBack(keyboard?: Keyboard): boolean {
  if (keyboard?.isVisible()) {
    keyboard.dismiss();
    return true;
  }
  let top: Entry | undefined;
  for (const entry of entries) {
    if (!top || entry.depth >= top.depth) top = entry;
  }
  top?.close();
  return top !== undefined;
}
