/** How far to a side, in points, the finger has to go before letting go cancels or finishes the recording. */
const ARMED = 62;
/** Milliseconds after which a press is a hold. */
const HOLD = 260;

/** -1 where letting go would cancel, and 1 where it would finish. */
export function voiceDragDirection(dx: number, dy: number): -1 | 0 | 1 {
  if (Math.abs(dx) <= Math.abs(dy) || Math.abs(dx) < ARMED) return 0;
  return dx < 0 ? -1 : 1;
}

type Release = {
  /** Whether the press came during a recording. Then letting go ends it. */
  wasRecording: boolean;
  elapsed: number;
  dx: number;
  dy: number;
  interrupted?: boolean;
};

/** What letting go of the microphone means. After a short tap the recording goes on until the next one. */
export function activityVoiceRelease({ wasRecording, elapsed, dx, dy, interrupted = false }: Release) {
  const direction = voiceDragDirection(dx, dy);
  if (interrupted || direction < 0) return 'discard';
  return wasRecording || direction > 0 || elapsed >= HOLD ? 'preview' : 'keep-recording';
}
