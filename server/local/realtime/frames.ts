import { isText } from '@/domain/base/shapes';
import { readJson } from '@/server/functions/incoming/json';

/** What travels over a web socket: one message of a channel, as a list. */
export type Frame = [
  joinRef: string | null,
  ref: string | null,
  topic: string,
  event: string,
  payload: Record<string, unknown>,
];

const isRef = (value: unknown) => value === null || isText(value);

/** Answers null for a text that is no frame. Our phones never send one. */
export function readFrame(text: string): Frame | null {
  try {
    const [joinRef = null, ref = null, topic, event, payload] = readJson(text) as unknown[];
    if (!isRef(joinRef) || !isRef(ref) || !isText(topic) || !isText(event)) return null;
    return [joinRef, ref, topic, event, Object(payload)];
  } catch {
    return null;
  }
}

export function replyTo([joinRef, ref, topic]: Frame, status: 'ok' | 'error', response: object): Frame {
  return [joinRef, ref, topic, 'phx_reply', { status, response }];
}
