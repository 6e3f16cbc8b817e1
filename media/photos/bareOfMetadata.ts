type Bytes = Uint8Array<ArrayBuffer>;

/**
 * The same picture, to the pixel, without what a camera has written beside it: where it was taken, with what and by whom.
 * Undefined when there is nothing of that, or when the file is of no kind that is known here.
 */
export function bareOfMetadata(file: Bytes): Bytes | undefined {
  const view = new DataView(file.buffer, file.byteOffset, file.byteLength);
  try {
    if (view.getUint16(0) === 0xffd8) return joined(file, jpegParts(file, view));
    if (view.getUint32(0) === 0x89504e47) return joined(file, pngParts(file, view));
    if (textAt(file, 0) === 'RIFF' && textAt(file, 8) === 'WEBP') return bareWebp(file, view);
  } catch {
    // It ends in the middle of something.
  }
  return undefined;
}

const textAt = (file: Bytes, at: number, length = 4) =>
  String.fromCharCode(...file.subarray(at, at + length));

function joined(file: Bytes, parts: Bytes[]): Bytes | undefined {
  const length = parts.reduce((sum, part) => sum + part.length, 0);
  if (length === file.length) return undefined;
  const bare = new Uint8Array(length);
  let at = 0;
  for (const part of parts) {
    bare.set(part, at);
    at += part.length;
  }
  return bare;
}

// --- JPEG: segments, each with a marker and its length

const START_OF_SCAN = 0xda;
const END = 0xd9;
/** Exif and XMP, what editors write, and comments. Of the others some tell how to read the colours. */
const described = new Set([0xe1, 0xed, 0xfe]);

function jpegParts(file: Bytes, view: DataView): Bytes[] {
  const parts = [file.subarray(0, 2)];
  for (let at = 2; ; ) {
    const marker = file[at + 1] ?? END;
    // Further pictures, or a film, may follow with descriptions of their own.
    if (marker === END) return [...parts, file.subarray(at, at + 2)];
    if (marker === 0xff) {
      at += 1;
      continue;
    }
    let end = at + 2 + view.getUint16(at + 2);
    if (marker === START_OF_SCAN) end = endOfScan(file, end);
    const isPreviews = marker === 0xe2 && textAt(file, at + 4, 3) === 'MPF';
    const segment = file.subarray(at, end);
    if (!described.has(marker) && !isPreviews) parts.push(segment);
    else if (textAt(file, at + 4) === 'Exif') parts.push(turningOf(file.slice(at + 10, end)));
    at = end;
  }
}

/** Within a scan, 0xff is followed by 0 or by a number that starts it anew. */
function endOfScan(file: Bytes, start: number): number {
  for (let at = file.indexOf(0xff, start); at >= 0; at = file.indexOf(0xff, at + 1)) {
    const next = file[at + 1] ?? END;
    if (next !== 0 && next !== 0xff && !(next >= 0xd0 && next <= 0xd7)) return at;
  }
  return file.length;
}

const ORIENTATION = 0x0112;

/** How the picture has to be turned is the one thing that it can't do without. */
function turningOf(tiff: Bytes): Bytes {
  const turned = orientationIn(new DataView(tiff.buffer));
  if (!(turned > 1 && turned <= 8)) return new Uint8Array();
  // A segment with a directory of one entry.
  const exif = [0x45, 0x78, 0x69, 0x66, 0, 0];
  const directory = [0x4d, 0x4d, 0, 42, 0, 0, 0, 8, 0, 1];
  const entry = [0x01, 0x12, 0, 3, 0, 0, 0, 1, 0, turned, 0, 0, 0, 0, 0, 0];
  return Uint8Array.from([0xff, 0xe1, 0, 34, ...exif, ...directory, ...entry]);
}

function orientationIn(tiff: DataView): number {
  try {
    const little = tiff.getUint16(0) === 0x4949;
    const first = tiff.getUint32(4, little);
    for (let entry = 0; entry < tiff.getUint16(first, little); entry += 1) {
      const at = first + 2 + 12 * entry;
      if (tiff.getUint16(at, little) === ORIENTATION) return tiff.getUint16(at + 8, little);
    }
  } catch {
    // Broken, so that nobody else can read it either.
  }
  return 1;
}

// --- PNG and WebP: chunks, each with a name and its length

const pngTexts = new Set(['eXIf', 'tEXt', 'zTXt', 'iTXt']);

function pngParts(file: Bytes, view: DataView): Bytes[] {
  const parts = [file.subarray(0, 8)];
  for (let at = 8; at < file.length; ) {
    const end = at + 12 + view.getUint32(at);
    const name = textAt(file, at + 4);
    if (!pngTexts.has(name)) parts.push(file.subarray(at, end));
    if (name === 'IEND') break;
    at = end;
  }
  return parts;
}

function bareWebp(file: Bytes, view: DataView): Bytes | undefined {
  const parts = [file.subarray(0, 12)];
  for (let at = 12; at < file.length; ) {
    const length = view.getUint32(at + 4, true);
    // Padded to an even length.
    const end = at + 8 + length + (length % 2);
    if (!['EXIF', 'XMP '].includes(textAt(file, at))) parts.push(file.subarray(at, end));
    at = end;
  }
  const bare = joined(file, parts);
  if (!bare) return undefined;
  new DataView(bare.buffer).setUint32(4, bare.length - 8, true);
  // The head says which chunks there are.
  if (textAt(bare, 12) === 'VP8X') bare[20] = (bare[20] ?? 0) & ~0b1100;
  return bare;
}
