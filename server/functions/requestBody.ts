import { isRecord, isText } from '@/domain/base/shapes';
import { readJson } from './incoming/json';
import { Refusal } from './refusal';

export type Body = Record<string, unknown>;

/** An idempotency key: a phone that asks again for the same sends the same one. */
export function requestIdIn({ requestId }: Body): string {
  if (typeof requestId === 'string' && /^[\w-]{1,100}$/.test(requestId)) return requestId;
  throw new Refusal('INVALID_REQUEST');
}

export function operationIn<Operation>(
  { operation }: Body,
  operations: Record<string, Operation>,
): Operation {
  const found = isText(operation) && Object.hasOwn(operations, operation) && operations[operation];
  if (!found) throw new Refusal('INVALID_OPERATION');
  return found;
}

/** Reads a JSON object, unless it is longer than `limit` bytes. */
export async function readBody(request: Request, limit: number, mostValues?: number): Promise<Body> {
  const length = request.headers.get('Content-Length');
  if (Number(length) > limit) throw new Refusal('TOO_LARGE', 413);
  const body = readJson(
    length === null ? await readStream(request, limit) : await request.text(),
    mostValues,
  );
  if (!isRecord(body)) throw new Refusal('INVALID_REQUEST');
  return body;
}

/** For a body that doesn't say how long it is: reads it only as long as it keeps to the limit. */
async function readStream(request: Request, limit: number): Promise<string> {
  const decoder = new TextDecoder();
  const parts: string[] = [];
  let size = 0;
  for await (const chunk of request.body ?? []) {
    size += chunk.length;
    if (size > limit) throw new Refusal('TOO_LARGE', 413);
    parts.push(decoder.decode(chunk, { stream: true }));
  }
  parts.push(decoder.decode());
  return parts.join('');
}
