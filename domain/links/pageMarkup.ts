/**
 * Reads the few things that a link preview needs out of a foreign page's markup.
 *
 * The page may be broken or hostile, and reading it blocks the application's one thread. So everything here
 * goes through the text once, from left to right, and gives up as soon as a closing mark is missing: a pattern
 * that looks for "<…>" from every "<" takes minutes on a page that only opens tags.
 */

export type Attributes = Map<string, string>;

export type Element = {
  attributes: Attributes;
  /** Everything up to the closing tag, as it stands in the page. */
  content: string;
};

/** The text without all that stands between an opening and the next closing mark, the marks included. */
export function withoutSpans(text: string, open: string, close: string): string {
  let kept = '';
  let from = 0;
  for (;;) {
    const start = text.indexOf(open, from);
    const end = start < 0 ? -1 : text.indexOf(close, start + open.length);
    if (end < 0) return kept + text.slice(from);
    kept += text.slice(from, start);
    from = end + close.length;
  }
}

const NAMED_CHARACTERS: Record<string, string> = {
  amp: '&',
  quot: '"',
  apos: "'",
  lt: '<',
  gt: '>',
  nbsp: ' ',
};

function character(code: number): string {
  return code >= 1 && code <= 0x10ffff ? String.fromCodePoint(code) : '';
}

/** The plain text of an attribute, a title or a description: one line without references and tags. */
export function decodeText(text: string): string {
  const decoded = text.replace(
    /&(?:#(\d+)|#x([\da-f]+)|(amp|quot|apos|lt|gt|nbsp));/gi,
    (_, decimal?: string, hexadecimal?: string, name?: string) => {
      if (name) return NAMED_CHARACTERS[name.toLowerCase()] ?? '';
      return character(decimal ? Number(decimal) : Number.parseInt(hexadecimal ?? '', 16));
    },
  );
  return (
    withoutSpans(decoded, '<', '>')
      // Lone halves of emoji and zero characters cannot be stored as JSON everywhere.
      .replace(/[\uD800-\uDFFF]/gu, '')
      .replaceAll('\0', '')
      .replace(/\s+/g, ' ')
      .trim()
  );
}

/** Reads a tag from behind its name to its end. Null when no ">" follows. */
function readTag(page: string, from: number): { attributes: Attributes; end: number } | null {
  // A name without a value matches too. Otherwise the search would try again from each letter of a long name, which
  // takes very long.
  const piece = /([\w:-]+)(?:\s*=\s*(?:"([^"]*)"|'([^']*)'|([^\s>]*)))?|>/g;
  const attributes: Attributes = new Map();
  piece.lastIndex = from;
  for (let found = piece.exec(page); found; found = piece.exec(page)) {
    const [whole, name, ...values] = found;
    if (whole === '>') return { attributes, end: piece.lastIndex };
    const value = values.find((one) => one !== undefined);
    if (name && value !== undefined) attributes.set(name.toLowerCase(), decodeText(value));
  }
  return null;
}

const opening = (name: string) => new RegExp(`<${name}(?=[\\s/>])`, 'gi');

export function findTags(page: string, name: string): Attributes[] {
  const start = opening(name);
  const tags: Attributes[] = [];
  while (start.test(page)) {
    const tag = readTag(page, start.lastIndex);
    if (!tag) break;
    tags.push(tag.attributes);
    start.lastIndex = tag.end;
  }
  return tags;
}

/** Every element with this name whose content is plain text, such as a title or a script. */
export function findElements(page: string, name: string): Element[] {
  const start = opening(name);
  const close = new RegExp(`</${name}\\s*>`, 'gi');
  const elements: Element[] = [];
  while (start.test(page)) {
    const tag = readTag(page, start.lastIndex);
    if (!tag) break;
    close.lastIndex = tag.end;
    const closing = close.exec(page);
    if (!closing) break;
    elements.push({ attributes: tag.attributes, content: page.slice(tag.end, closing.index) });
    start.lastIndex = close.lastIndex;
  }
  return elements;
}
