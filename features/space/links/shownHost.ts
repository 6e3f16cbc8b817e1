import { toUnicode } from 'punycode';
import { linkHost } from '@/domain/links/linkPreview';

const LONGEST = 30;

/**
 * The host of a link, which tells people whose page it is. The end of a host says who owns it, so a long one loses its
 * beginning. Punycode is decoded only under ".рф": elsewhere a Cyrillic "а" could pass for a Latin one (a homograph
 * attack).
 */
export function shownHost(url: string): string {
  const host = linkHost(url);
  const written = /\.xn--p1ai$/i.test(host) ? toUnicode(host) : host;
  return written.length > LONGEST ? `…${written.slice(1 - LONGEST)}` : written;
}
