/** What the bytes from 128 to 255 stand for in the two encodings of older Russian pages. */
const upperHalves = new Map([
  [
    'windows-1251',
    'ЂЃ‚ѓ„…†‡€‰Љ‹ЊЌЋЏђ‘’“”•–—\x98™љ›њќћџ\xA0ЎўЈ¤Ґ¦§Ё©Є«¬\xAD®Ї°±Ііґµ¶·ё№є»јЅѕїАБВГДЕЖЗИЙКЛМНОПРСТУФХЦЧШЩЪЫЬЭЮЯабвгдежзийклмнопрстуфхцчшщъыьэюя',
  ],
  [
    'koi8-r',
    '─│┌┐└┘├┤┬┴┼▀▄█▌▐░▒▓⌠■∙√≈≤≥\xA0⌡°²·÷═║╒ё╓╔╕╖╗╘╙╚╛╜╝╞╟╠╡Ё╢╣╤╥╦╧╨╩╪╫╬©юабцдефгхийклмнопярстужвьызшэщчъЮАБЦДЕФГХИЙКЛМНОПЯРСТУЖВЬЫЗШЭЩЧЪ',
  ],
]);

const charsetName = /charset\s*=\s*["']?([\w-]+)/i;

const latin = (bytes: Uint8Array) => String.fromCharCode(...bytes);

/** Decodes a page, whose header or beginning names the encoding. The phone itself knows only UTF-8. */
export function pageText(page: Uint8Array, contentType: string): string {
  const [, named = 'utf-8'] =
    charsetName.exec(contentType) ?? charsetName.exec(latin(page.subarray(0, 2000))) ?? [];
  const charset = named.toLowerCase().replace(/^(?:x-)?(?:cp|win)-?1251$/, 'windows-1251');
  const upperHalf = upperHalves.get(charset);
  if (upperHalf) {
    const letters: string[] = [];
    for (const byte of page)
      letters.push(byte < 128 ? String.fromCharCode(byte) : upperHalf.charAt(byte - 128));
    return letters.join('');
  }
  try {
    return new TextDecoder(charset).decode(page);
  } catch {
    return new TextDecoder().decode(page);
  }
}
