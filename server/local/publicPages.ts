import { lookup } from 'node:dns/promises';
import { get as getHttp, type IncomingMessage } from 'node:http';
import { get as getHttps } from 'node:https';
import { BlockList, isIP, type LookupFunction } from 'node:net';
import type { HttpGet } from '@/domain/links/linkPreview';
import { pageText } from '@/domain/links/pageText';

/**
 * Loads pages whose addresses people have typed. This server can reach machines of its own network that those people
 * can't, and must not fetch anything from there for them (SSRF). So it connects to addresses of the open internet only.
 */

type Address = { address: string; family: number };

/** Answers the address to connect to for a host. Fails when the host has none, or none that may be reached. */
export type FindAddress = (host: string) => Promise<Address>;

const MOST_REDIRECTS = 5;
/** The beginning of a page tells all that a preview needs. */
const MOST_BYTES = 1_200_000;

export function publicPages(findAddress: FindAddress = publicAddress): HttpGet {
  return async (url, { headers, signal }) => {
    let address = url;
    for (let redirects = 0; redirects <= MOST_REDIRECTS; redirects += 1) {
      const response = await request(new URL(address), headers, signal, findAddress);
      const { statusCode = 0, headers: received } = response;
      if (statusCode < 300 || statusCode > 399 || !received.location) return answer(response, address);
      response.destroy();
      address = new URL(received.location, address).href;
    }
    throw new Error('Too many redirects');
  };
}

async function request(
  url: URL,
  headers: Record<string, string>,
  signal: AbortSignal,
  findAddress: FindAddress,
): Promise<IncomingMessage> {
  const get = { 'http:': getHttp, 'https:': getHttps }[url.protocol];
  if (!get) throw new Error(`No page can be had over ${url.protocol}`);
  // Connects to the very address that was checked: asked again, the name might lead elsewhere (DNS rebinding).
  const found = await findAddress(url.hostname.replace(/^\[|\]$/g, ''));
  signal.throwIfAborted();
  const connectThere: LookupFunction = (_host, { all }, done) => {
    if (all) done(null, [found]);
    else done(null, found.address, found.family);
  };
  return new Promise((resolve, reject) => {
    const options = {
      headers: { 'User-Agent': 'Mozilla/5.0 (compatible; link preview)', ...headers },
      signal,
      lookup: connectThere,
      agent: false,
    };
    get(url, options, resolve).on('error', reject);
  });
}

function answer(response: IncomingMessage, url: string): Awaited<ReturnType<HttpGet>> {
  const { statusCode = 0, headers } = response;
  // When `signal` ends the connection, `response` has an error. Without this listener it could end the process.
  response.on('error', () => {});
  return {
    ok: statusCode >= 200 && statusCode <= 299,
    url,
    headers: { get: (name) => [headers[name.toLowerCase()]].flat().join(', ') || null },
    text: async () => pageText(await beginningOf(response), headers['content-type'] ?? ''),
  };
}

async function beginningOf(response: IncomingMessage): Promise<Buffer> {
  const chunks: Buffer[] = [];
  let size = 0;
  for await (const chunk of response) {
    chunks.push(chunk);
    size += chunk.length;
    if (size >= MOST_BYTES) break;
  }
  return Buffer.concat(chunks).subarray(0, MOST_BYTES);
}

// --- Only hosts on the open internet may be reached

/** The first address of a host. A name is refused if any of its addresses lies in a closed network. */
export async function publicAddress(host: string, resolve = allAddresses): Promise<Address> {
  const family = isIP(host);
  const found = family ? [{ address: host, family }] : await resolve(host);
  const [first] = found;
  if (!first || !found.every(isPublic)) throw new Error('This host is not on the open internet');
  return first;
}

const allAddresses = (host: string): Promise<Address[]> => lookup(host, { all: true });

function isPublic({ address, family }: Address): boolean {
  if (family === 4) return !closed.check(address, 'ipv4');
  return assigned.check(address, 'ipv6') && !closed.check(address, 'ipv6');
}

/**
 * All public IPv6 addresses lie in here. Loopback and private ones don't, nor do those that stand for an IPv4 address.
 */
const assigned = new BlockList();
assigned.addSubnet('2000::', 3, 'ipv6');

const closed = new BlockList();
for (const range of [
  '0.0.0.0/8', // this network
  '10.0.0.0/8', // private
  '100.64.0.0/10', // shared between providers and their customers
  '127.0.0.0/8', // loopback
  '169.254.0.0/16', // link-local, where machines in the cloud ask for their secrets
  '172.16.0.0/12', // private
  '192.0.0.0/24', // protocols
  '192.0.2.0/24', // documentation
  '192.88.99.0/24', // relays to IPv6
  '192.168.0.0/16', // private
  '198.18.0.0/15', // measurements
  '198.51.100.0/24', // documentation
  '203.0.113.0/24', // documentation
  '224.0.0.0/3', // multicast, and reserved
  '2001::/23', // protocols and tunnels
  '2001:db8::/32', // documentation
  '2002::/16', // contains an IPv4 address
  '3fff::/20', // documentation
]) {
  const [network = '', length] = range.split('/');
  closed.addSubnet(network, Number(length), network.includes(':') ? 'ipv6' : 'ipv4');
}
