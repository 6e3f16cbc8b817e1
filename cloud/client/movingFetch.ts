import { renewLimit } from './timeLimit';

/**
 * Bytes per millisecond: half the speed of a mobile connection that is slowed down because its data package is used up.
 */
const SLOWEST = 4;

/**
 * Like `fetch`, but only for texts. Whenever data has moved, it restarts the `timeLimit` behind `signal`. `fetch`
 * itself couldn't do that, since it reports no progress.
 */
export async function movingFetch(address: string, init: RequestInit = {}): Promise<Response> {
  const { signal, body } = init;
  // While a text waits in the phone's buffers to be sent, no progress is reported. So a long text gets more time.
  const waits = typeof body === 'string' ? body.length / SLOWEST : 0;
  const moved = () => renewLimit(signal, waits);
  if (waits > 1000) moved();
  if (typeof XMLHttpRequest !== 'undefined') return request(address, init, moved);
  // Node, in tests.
  const reply = await fetch(address, init);
  void watch(reply.clone(), moved);
  return reply;
}

function request(address: string, init: RequestInit, moved: () => void): Promise<Response> {
  const { method = 'GET', headers, body, signal } = init;
  return new Promise((resolve, reject) => {
    const sent = new XMLHttpRequest();
    sent.open(method, address);
    for (const [name, value] of new Headers(headers).entries()) sent.setRequestHeader(name, value);
    sent.upload.onprogress = moved;
    sent.onprogress = moved;
    sent.onload = () => {
      const { status, statusText, responseText } = sent;
      resolve(new Response(responseText || null, { status, statusText, headers: headersOf(sent) }));
    };
    sent.onerror = sent.onabort = () => reject(new TypeError('Network request failed'));
    if (signal?.aborted) return reject(new TypeError('Aborted'));
    signal?.addEventListener('abort', () => sent.abort());
    sent.send(body as string);
  });
}

function headersOf(sent: XMLHttpRequest): Headers {
  const headers = new Headers();
  for (const line of sent.getAllResponseHeaders().split(/\r?\n/)) {
    const [name, ...value] = line.split(':');
    if (name && value.length > 0) headers.append(name.trim(), value.join(':').trim());
  }
  return headers;
}

async function watch(reply: Response, moved: () => void): Promise<void> {
  try {
    const reader = reply.body?.getReader();
    while (reader && !(await reader.read()).done) moved();
  } catch {
    // The same failure reaches the caller, who reads the reply itself.
  }
}
