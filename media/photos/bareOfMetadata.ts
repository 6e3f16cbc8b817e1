type Bytes = Uint8Array<ArrayBuffer>;

/**
 * The same picture, pixel for pixel, without its metadata, which may tell where, with what and by whom it was taken.
 * Undefined when the file can't be read to its end, or when the picture wouldn't be upright without its metadata. The
 * caller then has to encode it anew.
 */
export function bareOfMetadata(file: Bytes): Bytes | undefined {
  const view = new DataView(file.buffer, file.byteOffset, file.byteLength);
  try {
    if (view.getUint16(0) === 0xffd8) return joined(jpegParts(file, view));
    if (view.getUint32(0) === 0x89504e47) return joined(pngParts(file, view));
    if (textAt(file, 0) === 'RIFF' && textAt(file, 8) === 'WEBP') return bareWebp(file, view);
    if (textAt(file, 0) === 'GIF8') return joined(gifParts(file, view));
  } catch {
    // The file ends in the middle of a part, or has a part of an unknown kind.
  }
  return undefined;
}

const textAt = (file: Bytes, at: number, length = 4) =>
  String.fromCharCode(...file.subarray(at, at + length));

/** Gives up on a file, with the same error as when a `DataView` reads past the end. */
function lost(): never {
  throw new RangeError();
}

function joined(parts: Bytes[]): Bytes {
  const bare = new Uint8Array(parts.reduce((sum, part) => sum + part.length, 0));
  let at = 0;
  for (const part of parts) {
    bare.set(part, at);
    at += part.length;
  }
  return bare;
}

// --- A JPEG file consists of segments, each with a marker and its length

const START_OF_SCAN = 0xda;
const END = 0xd9;

/**
 * Whether a segment is needed to show the picture. Those with its frames and tables are. Of the segments that
 * applications add, only those about colours are. A JFIF segment that is longer than 18 bytes has a small preview of
 * the picture, and is dropped.
 */
function isNeededInJpeg(marker: number, segment: Bytes): boolean {
  if (marker === 0xe0) return textAt(segment, 4) === 'JFIF' && segment.length === 18;
  if (marker === 0xe2) return textAt(segment, 4, 11) === 'ICC_PROFILE';
  if (marker === 0xee) return textAt(segment, 4, 5) === 'Adobe' && segment.length === 16;
  return marker <= 0xcf || [START_OF_SCAN, 0xdb, 0xdd].includes(marker);
}

function jpegParts(file: Bytes, view: DataView): Bytes[] {
  const parts = [file.subarray(0, 2)];
  for (let at = 2; ; ) {
    const marker = view.getUint8(at + 1);
    const isStray = marker < 0xc0 || (marker >= 0xd0 && marker < END);
    if (view.getUint8(at) !== 0xff || isStray) lost();
    // The picture ends here. More pictures or a film may follow, with metadata of their own, and are dropped.
    if (marker === END) return [...parts, file.subarray(at, at + 2)];
    if (marker === 0xff) {
      at += 1;
      continue;
    }
    let end = at + 2 + view.getUint16(at + 2);
    if (marker === START_OF_SCAN) end = endOfScan(file, end);
    const segment = file.subarray(at, end);
    if (isNeededInJpeg(marker, segment)) parts.push(segment);
    else if (marker === 0xe1 && textAt(segment, 4) === 'Exif') parts.push(turningOf(segment.subarray(4)));
    // The file is cut off within its pixels. It is kept, since such a picture is shown as far as it goes.
    if (marker === START_OF_SCAN && end === file.length) return parts;
    at = end;
  }
}

/**
 * Where the pixels end, which is at the next marker. A marker begins with 0xff. The pixels may contain 0xff as well,
 * but then 0 or the number of a restart marker follows.
 */
function endOfScan(file: Bytes, start: number): number {
  for (let at = file.indexOf(0xff, start); at >= 0; at = file.indexOf(0xff, at + 1)) {
    const next = file[at + 1] ?? END;
    if (next !== 0 && next !== 0xff && !(next >= 0xd0 && next <= 0xd7)) return at;
  }
  return file.length;
}

/** An Exif segment that says only how the picture has to be turned, or nothing when it is upright. */
function turningOf(exif: Bytes): Bytes {
  const turned = orientationIn(exif);
  if (turned === UPRIGHT) return new Uint8Array();
  const name = [0x45, 0x78, 0x69, 0x66, 0, 0];
  const directory = [0x4d, 0x4d, 0, 42, 0, 0, 0, 8, 0, 1];
  const entry = [0x01, 0x12, 0, 3, 0, 0, 0, 1, 0, turned, 0, 0, 0, 0, 0, 0];
  return Uint8Array.from([0xff, 0xe1, 0, 34, ...name, ...directory, ...entry]);
}

const ORIENTATION = 0x0112;
const UPRIGHT = 1;

/** How the picture has to be turned, from 1 (upright) to 8. In some files, the name "Exif" stands before the data. */
function orientationIn(exif: Bytes): number {
  const start = textAt(exif, 0) === 'Exif' ? 6 : 0;
  try {
    const tiff = new DataView(exif.buffer, exif.byteOffset + start, exif.byteLength - start);
    const little = tiff.getUint16(0) === 0x4949;
    const first = tiff.getUint32(4, little);
    for (let entry = 0; entry < tiff.getUint16(first, little); entry += 1) {
      const at = first + 2 + 12 * entry;
      if (tiff.getUint16(at, little) !== ORIENTATION) continue;
      const turned = tiff.getUint16(at + 8, little);
      return turned > UPRIGHT && turned <= 8 ? turned : UPRIGHT;
    }
  } catch {
    // The Exif data is broken, so no other application can turn the picture by it either.
  }
  return UPRIGHT;
}

// --- PNG and WebP files consist of chunks, each with a name and its length

/** The chunks with pixels, colours and motion. */
const neededInPng = new Set(
  'IHDR PLTE IDAT IEND tRNS cHRM gAMA iCCP sBIT sRGB cICP mDCV cLLI acTL fcTL fdAT'.split(' '),
);

function pngParts(file: Bytes, view: DataView): Bytes[] {
  const parts = [file.subarray(0, 8)];
  for (let at = 8; ; ) {
    const end = at + 12 + view.getUint32(at);
    const name = textAt(file, at + 4);
    if (end > file.length) lost();
    if (name === 'eXIf' && orientationIn(file.subarray(at + 8, end)) !== UPRIGHT) lost();
    if (neededInPng.has(name)) parts.push(file.subarray(at, end));
    if (name === 'IEND') return parts;
    at = end;
  }
}

const pixelsOfWebp = ['VP8 ', 'VP8L', 'ALPH'];
const neededInWebp = [...pixelsOfWebp, 'VP8X', 'ICCP', 'ANIM', 'ANMF'];

function bareWebp(file: Bytes, view: DataView): Bytes {
  const parts = [file.subarray(0, 12)];
  // Whatever stands after this length is no part of the picture.
  const length = 8 + view.getUint32(4, true);
  for (const { name, content, whole } of webpChunks(file, view, 12, length)) {
    if (name === 'EXIF' && orientationIn(content) !== UPRIGHT) lost();
    if (neededInWebp.includes(name)) parts.push(whole);
  }
  const bare = joined(parts);
  new DataView(bare.buffer).setUint32(4, bare.length - 8, true);
  // The header has a flag for each kind of chunk. Those for Exif and XMP are cleared, since these chunks are gone.
  if (textAt(bare, 12) === 'VP8X') bare[20] = (bare[20] ?? 0) & ~0b1100;
  return bare;
}

function* webpChunks(file: Bytes, view: DataView, from: number, to: number) {
  for (let at = from; at < to; ) {
    const start = at;
    const length = view.getUint32(at + 4, true);
    // Padded to an even length.
    at += 8 + length + (length % 2);
    if (at > Math.min(to, file.length)) lost();
    const name = textAt(file, start);
    // A frame of an animation has a header of its own, with chunks after it.
    if (name === 'ANMF') {
      for (const part of webpChunks(file, view, start + 24, at)) {
        if (!pixelsOfWebp.includes(part.name)) lost();
      }
    }
    yield { name, content: file.subarray(start + 8, start + 8 + length), whole: file.subarray(start, at) };
  }
}

// --- A GIF file consists of blocks. Each has several portions, of which the last is empty

const END_OF_GIF = 0x3b;

function gifParts(file: Bytes, view: DataView): Bytes[] {
  const coloursAfter = (flags: number) => (flags & 0x80 ? 3 * 2 ** ((flags & 7) + 1) : 0);
  let at = 13 + coloursAfter(view.getUint8(10));
  const parts = [file.subarray(0, at)];
  for (;;) {
    const start = at;
    // Many files lack their last byte, and are shown all the same.
    const kind = at === file.length ? END_OF_GIF : view.getUint8(at);
    if (kind === END_OF_GIF) return [...parts, Uint8Array.of(kind)];
    const isImage = kind === 0x2c;
    if (!isImage && kind !== 0x21) lost();
    at += isImage ? 11 + coloursAfter(view.getUint8(at + 9)) : 2;
    for (let length = view.getUint8(at); length > 0; length = view.getUint8(at)) at += 1 + length;
    at += 1;
    if (isImage || isNeededInGif(file, start)) parts.push(file.subarray(start, at));
  }
}

/** Whether a block says how long a frame shows, or how often the animation repeats. */
function isNeededInGif(file: Bytes, at: number): boolean {
  const kind = file[at + 1];
  return kind === 0xf9 || (kind === 0xff && textAt(file, at + 3, 11) === 'NETSCAPE2.0');
}
