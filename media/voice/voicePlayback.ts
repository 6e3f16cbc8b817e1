const pauses = new Set<() => void>();

/** Has `pause` called when something else starts to play or to record, until the returned function is called. */
export function registerVoicePlayback(pause: () => void): () => void {
  pauses.add(pause);
  return () => {
    pauses.delete(pause);
  };
}

/** One voice at a time: whoever starts to play or to record calls this first. */
export function pauseVoicePlayback(except?: () => void) {
  for (const pause of [...pauses]) if (pause !== except) pause();
}
