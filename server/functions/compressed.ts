import { promisify } from 'node:util';
import { gzip, gzipSync } from 'node:zlib';

/** In characters. Anything shorter travels in one packet anyway. */
const WORTH_IT = 1000;
/** Anything longer would keep other people's requests waiting, and is left to another thread. */
const AT_ONCE = 64_000;

const gzipAside = promisify(gzip);

/**
 * A JSON reply, compressed for whoever says that they can read it: phones and browsers do. A gateway in front
 * passes on what is compressed already.
 */
export async function compressedJson(request: Request, text: string): Promise<Response> {
  const headers = { 'Content-Type': 'application/json', Vary: 'Accept-Encoding' };
  if (text.length < WORTH_IT || !readsGzip(request)) return new Response(text, { headers });
  const packed = text.length < AT_ONCE ? gzipSync(text) : await gzipAside(text);
  return new Response(new Uint8Array(packed), { headers: { ...headers, 'Content-Encoding': 'gzip' } });
}

function readsGzip({ headers }: Request): boolean {
  const offers = (headers.get('Accept-Encoding') ?? '').toLowerCase().split(',');
  return offers.some((offer) => {
    const [name, weight = 'q=1'] = offer.split(';').map((part) => part.trim());
    return name === 'gzip' && Number(weight.slice(2)) > 0;
  });
}
