import { once } from 'node:events';
import { createGzip, gzipSync } from 'node:zlib';

/** In characters. Anything shorter travels in one packet anyway. */
const WORTH_IT = 1000;
/** In characters. Compressing a longer reply here would keep other requests waiting, so another thread does it. */
const AT_ONCE = 64_000;
/** A lower compression level than usual: it takes half of the time, and the reply gets only five percent longer. */
const QUICK = 4;

const encoder = new TextEncoder();

/**
 * A JSON reply, compressed if the request says that its sender can read that.
 *
 * @param pieces of its text
 */
export async function compressedJson(request: Request, pieces: string[]): Promise<Response> {
  const headers = { 'Content-Type': 'application/json', Vary: 'Accept-Encoding' };
  const length = pieces.reduce((sum, piece) => sum + piece.length, 0);
  if (length < WORTH_IT || !readsGzip(request)) return new Response(pieces.join(''), { headers });
  const packed = length < AT_ONCE ? gzipSync(pieces.join('')) : await gzipPieces(pieces);
  return new Response(new Uint8Array(packed), { headers: { ...headers, 'Content-Encoding': 'gzip' } });
}

/** One portion at a time, so that years of text aren't in memory once more as a whole. */
async function gzipPieces(pieces: string[]): Promise<Buffer> {
  const gzip = createGzip({ level: QUICK });
  const packed: Buffer[] = [];
  gzip.on('data', (chunk: Buffer) => packed.push(chunk));
  const ended = once(gzip, 'end');
  const portion = new Uint8Array(AT_ONCE);
  const pack = (length: number) =>
    new Promise<unknown>((resolve) => gzip.write(portion.subarray(0, length), resolve));
  let filled = 0;
  for (const piece of pieces) {
    for (let rest = piece; rest; ) {
      const { read, written } = encoder.encodeInto(rest, portion.subarray(filled));
      filled += written;
      rest = rest.slice(read);
      // The portion is full.
      if (rest) {
        await pack(filled);
        filled = 0;
      }
    }
  }
  await pack(filled);
  gzip.end();
  await ended;
  return Buffer.concat(packed);
}

function readsGzip({ headers }: Request): boolean {
  const offers = (headers.get('Accept-Encoding') ?? '').toLowerCase().split(',');
  return offers.some((offer) => {
    const [name, weight = 'q=1'] = offer.split(';').map((part) => part.trim());
    return name === 'gzip' && Number(weight.slice(2)) > 0;
  });
}
