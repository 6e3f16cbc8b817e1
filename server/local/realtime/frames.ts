/** What travels over a web socket: one message of a channel, as a list. */
export type Frame = [
  joinRef: string | null,
  ref: string | null,
  topic: string,
  event: string,
  payload: Record<string, unknown>,
];

/** Null for anything else: no phone of ours sends it. */
export function readFrame(text: string): Frame | null {
  try {
    const [joinRef, ref, topic, event, payload] = JSON.parse(text);
    if (typeof topic !== 'string' || typeof event !== 'string') return null;
    return [joinRef, ref, topic, event, Object(payload)];
  } catch {
    return null;
  }
}

export function replyTo([joinRef, ref, topic]: Frame, status: 'ok' | 'error', response: object): Frame {
  return [joinRef, ref, topic, 'phx_reply', { status, response }];
}
