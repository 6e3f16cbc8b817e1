/**
 * What a browser may show or play at a file's own address. People upload what they like, and anything that a
 * browser reads as a document can bring scripts: not only HTML and SVG, but whatever ends in "+xml", "audio/x+xml"
 * included. So the list says what is allowed, and all else is only downloaded.
 */
export const shownInPlace: readonly string[] = [
  'audio/3gpp',
  'audio/aac',
  'audio/flac',
  'audio/m4a',
  'audio/mp4',
  'audio/mpeg',
  'audio/ogg',
  'audio/wav',
  'audio/webm',
  'audio/x-m4a',
  'audio/x-wav',
  'image/avif',
  'image/bmp',
  'image/gif',
  'image/heic',
  'image/heif',
  'image/jpeg',
  'image/png',
  'image/webp',
];

/** Files whose own type isn't in `shownInPlace` are served under this type, so that browsers only download them. */
export const UNKNOWN_TYPE = 'application/octet-stream';

export const servedType = (mimeType: string): string =>
  shownInPlace.includes(mimeType) ? mimeType : UNKNOWN_TYPE;
