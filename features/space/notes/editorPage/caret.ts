import { around } from './element';
import { isBox } from './lines';

/**
 * A place in the text: the index of a line, and how many characters of this line come before the place. Unlike a DOM
 * node, it stays valid when the lines are drawn anew.
 */
type Place = { line: number; offset: number };

export type Caret = { start: Place; end: Place };

/** Where the text of a line stands: a figure has it in its caption. */
const textOf = (line: Element) => line.querySelector('figcaption') ?? line;

function piecesOf(node: Node): Node[] {
  return node instanceof Text || node.nodeName === 'BR' ? [node] : [...node.childNodes].flatMap(piecesOf);
}

const lengthOf = (piece: Node) => (piece instanceof Text ? piece.length : 1);

/** The selection inside the writing area. It is remembered, since buttons and forms take it away. */
export function createCaret(area: HTMLElement) {
  let remembered: Range | undefined;

  function range(): Range | undefined {
    const selection = getSelection();
    const current = selection?.rangeCount ? selection.getRangeAt(0) : undefined;
    return current && area.contains(current.commonAncestorContainer) ? current : undefined;
  }

  function lineAt(node: Node, offset: number): HTMLElement | null {
    if (node !== area) return around(node, '.writing > *');
    return (area.children[offset] ?? area.lastElementChild) as HTMLElement | null;
  }

  function placeOf(node: Node, offset: number): Place {
    const line = lineAt(node, offset);
    if (!line) return { line: 0, offset: 0 };
    const before = document.createRange();
    before.setStart(textOf(line), 0);
    if (textOf(line).contains(node)) before.setEnd(node, offset);
    const length = piecesOf(before.cloneContents()).reduce((sum, piece) => sum + lengthOf(piece), 0);
    return { line: [...area.children].indexOf(line), offset: length };
  }

  /** The point of the line that is nearest to an offset, as a node and a place in it. */
  function pointIn(line: Element, offset: number): [Node, number] {
    const text = textOf(line);
    const pieces = piecesOf(text);
    let left = offset;
    for (const [index, piece] of pieces.entries()) {
      const last = index === pieces.length - 1;
      if (piece instanceof Text && (left <= piece.length || last))
        return [piece, Math.min(left, piece.length)];
      if (piece.parentNode && (left === 0 || last)) {
        return [piece.parentNode, [...piece.parentNode.childNodes].indexOf(piece as ChildNode)];
      }
      left -= lengthOf(piece);
    }
    return [text, isBox(text.firstChild) ? 1 : 0];
  }

  function remember(): void {
    remembered = range()?.cloneRange() ?? remembered;
  }

  function select(start: [Node, number], end = start): void {
    getSelection()?.setBaseAndExtent(...start, ...end);
    remember();
  }

  const putIn = (line: Element, offset: number) => select(pointIn(line, offset));

  return {
    range,
    remember,
    putIn,
    forget() {
      remembered = undefined;
    },
    /** The line that the selection begins in. */
    line(): HTMLElement | null {
      const current = range();
      return current ? lineAt(current.startContainer, current.startOffset) : null;
    },
    read(): Caret | undefined {
      const current = range();
      if (!current) return undefined;
      const start = placeOf(current.startContainer, current.startOffset);
      return { start, end: current.collapsed ? start : placeOf(current.endContainer, current.endOffset) };
    },
    write(caret: Caret | undefined): void {
      const [start, end] = [caret?.start, caret?.end].map((place) => {
        const line = place && (area.children[place.line] ?? area.lastElementChild);
        return line ? pointIn(line, place.offset) : undefined;
      });
      if (start) select(start, end);
    },
    /** Focuses the writing area and selects again what was selected last. If nothing was, the caret goes to the end. */
    restore(): void {
      // A selection in the focused area stays as it is. Selecting anew would drop the styles that are switched on for
      // the next letters.
      const focus = document.activeElement as HTMLElement | null;
      if (range() && document.hasFocus() && area.contains(focus) && focus?.isContentEditable) return;
      const last = range()?.cloneRange() ?? remembered;
      const inside = last && last.startContainer !== area && area.contains(last.commonAncestorContainer);
      ((inside && around(last.startContainer, 'figcaption')) || area).focus({ preventScroll: true });
      if (inside) select([last.startContainer, last.startOffset], [last.endContainer, last.endOffset]);
      else if (last && !last.collapsed) select([area, last.startOffset], [last.endContainer, last.endOffset]);
      else if (area.lastElementChild) putIn(area.lastElementChild, Infinity);
    },
  };
}
