import { sameContent } from '@/domain/base/sameContent';
import { findLinks, linkHost } from '@/domain/links/linkPreview';
import type { NoteLink } from '@/domain/records/notes';
import { around, element, newId } from './element';
import { isFigureElement } from './figures';
import {
  drawLine,
  isBox,
  isCheck,
  isDone,
  isHeading,
  isTitle,
  propOpen,
  readText,
  retag,
  setCheck,
} from './lines';
import type { Shown } from './messages';
import type { NoteFigure } from './noteFigures';
import type { WritingArea } from './writingArea';

const STYLES = ['bold', 'italic', 'underline'];

/**
 * The edits that the page makes itself, instead of the browser. Afterwards `mountNoteEditor`, which calls them, tells
 * the application that the note has changed.
 */
export function createEdits({ area, caret, figures, drawNode }: WritingArea) {
  const caption = () => around(caret.range()?.startContainer, 'figcaption');

  /** If several lines of text are selected: the first and the last one, and where in them the selection's ends are. */
  function selectedLines(): { upper: HTMLElement; lower: HTMLElement; from: number; to: number } | undefined {
    // This runs at every letter, and `caret.read()` is slow. So it is called only if something is selected.
    const { start, end } = (caret.range()?.collapsed === false && caret.read()) || {};
    if (!start || !end || start.line === end.line) return undefined;
    const [upper, lower] = [start, end].map(({ line }) => area.children[line] as HTMLElement | undefined);
    if (!upper || !lower || isFigureElement(upper) || isFigureElement(lower)) return undefined;
    return { upper, lower, from: start.offset, to: end.offset };
  }

  /**
   * A triple click selects a line up to the first letter of the next one. This takes the break between them out of the
   * selection, so that the next line stays a line of its own. Returns whether it did.
   */
  function keepLineBelow(): boolean {
    const place = caret.read();
    const lines = selectedLines();
    if (!place || !lines || lines.to > 0 || readText(lines.lower) === '') return false;
    const line = place.end.line - 1;
    if (isFigureElement(area.children[line] as Element)) return false;
    caret.write({ start: place.start, end: { line, offset: Infinity } });
    return true;
  }

  /**
   * Deletes the selection. Across lines, what is left of the last one joins the first. If nothing is left of the first,
   * and it isn't the title, only the last one stays. The browser by itself would change a line's tick, look or id.
   */
  function deleteSelection(): void {
    const place = caret.read();
    // If both ends of the selection are at the same place in the text, nothing is selected, even if the ends are in two
    // DOM nodes. The browser would then delete the letter before the caret.
    if (!place || sameContent(place.start, place.end)) return;
    const lines = selectedLines();
    // The selection may begin and end outside the lines. `caret.write` moves both ends into them.
    if (lines) caret.write(place);
    const range = caret.range();
    if (!lines || !range) {
      document.execCommand('delete');
      return;
    }
    const { upper, lower, from } = lines;
    const rest = document.createRange();
    rest.setStart(range.endContainer, range.endOffset);
    rest.setEnd(lower, lower.childNodes.length);
    const left = rest.extractContents();
    const hasMore = readText(left) !== '';
    const staysLower = hasMore && from === 0 && !isTitle(upper);
    if (staysLower) lower.replaceChildren(left);
    else {
      const tail = document.createRange();
      tail.setStart(range.startContainer, range.startOffset);
      tail.setEnd(upper, upper.childNodes.length);
      tail.deleteContents();
      if (hasMore) upper.append(left);
    }
    const [first, last] = staysLower ? [upper, lower] : [upper.nextElementSibling, lower.nextElementSibling];
    for (let line: Element | null = first; line && line !== last; ) {
      const next = line.nextElementSibling;
      line.remove();
      line = next;
    }
    const line = staysLower ? lower : upper;
    setCheck(line, isCheck(line) ? isDone(line) : null);
    line.normalize();
    propOpen(line);
    caret.putIn(line, from);
  }

  /**
   * Deletes the selection before something is inserted there. Returns whether `keepLineBelow` has spared the line break
   * at the end of the selection.
   */
  function makeRoom(): boolean {
    const kept = keepLineBelow();
    deleteSelection();
    return kept;
  }

  /**
   * Called before the browser writes something. If several lines are selected, this deletes the selection. Within one
   * line the browser deletes it itself.
   */
  function joinSelectedLines(): void {
    if (selectedLines()) keepLineBelow();
    if (selectedLines()) deleteSelection();
  }

  /** The line of text with the caret. If the caret is in none, such as in a photo, it is a new line at the end. */
  function textLine(): HTMLElement {
    const current = caret.line();
    const usable = current && !isFigureElement(current);
    const line = usable ? current : area.appendChild(element('p', {}, element('br')));
    if (!line.contains(caret.range()?.startContainer ?? null)) caret.putIn(line, 0);
    return line;
  }

  /**
   * Moves what stands after the caret into a new line below, and the caret with it. If that is all of the text, an
   * empty line is added above instead. So the old line keeps its tick and its id.
   */
  function splitLine(line: HTMLElement, check: boolean): { upper: HTMLElement; lower: HTMLElement } {
    if (!isTitle(line) && readText(line) !== '' && caret.read()?.start.offset === 0) {
      const upper = element('p', {}, element('br'));
      setCheck(upper, check ? false : null);
      line.before(upper);
      return { upper, lower: line };
    }
    const rest = caret.range()?.cloneRange() ?? document.createRange();
    rest.setEnd(line, line.childNodes.length);
    const next = element('p', {}, rest.extractContents());
    setCheck(next, check ? false : null);
    line.after(next);
    for (const half of [line, next]) {
      half.normalize();
      propOpen(half);
    }
    caret.putIn(next, 0);
    return { upper: line, lower: next };
  }

  function insertFigure(figure: Shown<NoteFigure>): void {
    makeRoom();
    const { upper, lower } = splitLine(textLine(), false);
    lower.before(drawNode(figure));
    // The figure takes the place of an empty line, rather than leave a gap above itself.
    if (!isTitle(upper) && !isCheck(upper) && readText(upper) === '') upper.remove();
  }

  function write(row: string): void {
    const written = document.createTextNode(row);
    caret.range()?.insertNode(written);
    getSelection()?.collapse(written, row.length);
  }

  function insertText(text: string): void {
    if (!text) return;
    // If whole lines were replaced, the break at their end is still there, so `text` doesn't need its own.
    const written = makeRoom() ? text.replace(/(?:\r\n?|\n)$/, '') : text;
    const [first = '', ...rows] = written.split(/\r\n?|\n/);
    if (caption()) {
      write([first, ...rows].join(' '));
      return;
    }
    const line = textLine();
    line.removeAttribute('data-placeholder');
    const last = rows.pop();
    if (last === undefined) {
      write(first);
      return;
    }
    const kind = isCheck(line) ? 'check' : 'paragraph';
    const { upper, lower } = splitLine(line, kind === 'check');
    caret.putIn(upper, Infinity);
    write(first);
    caret.putIn(lower, 0);
    write(last);
    // The rows in between are added without moving the caret: after each move the browser lays out the whole page.
    for (const row of rows)
      lower.before(drawLine({ id: newId(), type: kind, runs: [{ text: row }], done: false }));
  }

  /**
   * The text to copy, with one break between two lines. The browser would put a blank line between them, which would
   * become a line of the note when the text is pasted.
   */
  function selectedText(): string {
    const selected = element('div', {}, caret.range()?.cloneContents() ?? '');
    const lines = [...selected.children].filter((line) => line.matches('h1, h2, p, figure')) as HTMLElement[];
    if (lines.length === 0) return readText(selected);
    return lines
      .map((line) => {
        const figure = isFigureElement(line) ? figures.get(line.dataset.id ?? '') : undefined;
        if (figure) return figure.type === 'link' ? figure.url : figure.caption;
        return readText(line);
      })
      .join('\n');
  }

  /** Inserts a text. Returns the links in it that have become cards. */
  function paste(text: string): NoteLink[] {
    const line = caret.line();
    const takesLinks = line && !isTitle(line) && !caption();
    const links: NoteLink[] = [];
    let done = 0;
    for (const { url, start, end } of takesLinks ? findLinks(text) : []) {
      const link: NoteLink = { id: newId(), type: 'link', url, title: linkHost(url), preview: 'unavailable' };
      insertText(text.slice(done, start));
      insertFigure(link);
      links.push(link);
      done = end;
    }
    insertText(text.slice(done));
    return links;
  }

  function enter(): void {
    makeRoom();
    const figure = caption() && caret.line();
    if (figure) {
      // A caption has one line: the text goes on below its figure.
      const next = figure.nextElementSibling;
      const below = next && !isFigureElement(next) ? next : element('p', {}, element('br'));
      figure.after(below);
      area.focus({ preventScroll: true });
      caret.putIn(below, 0);
      return;
    }
    const line = textLine();
    // Enter in an empty item ends the list. An item that somebody has ticked stays, even if it is empty.
    if (line.dataset.done === 'false' && readText(line).trim() === '') {
      setCheck(line, null);
      line.replaceChildren(element('br'));
      caret.putIn(line, 0);
      return;
    }
    const unused = line.nextElementSibling?.hasAttribute('data-placeholder') ? line.nextElementSibling : null;
    splitLine(line, isCheck(line));
    unused?.remove();
  }

  function toggleLine(kind: 'check' | 'heading'): void {
    const line = caret.line();
    if (!line || isTitle(line) || isFigureElement(line)) return;
    const place = caret.read();
    const styled = STYLES.map((style) => document.queryCommandState(style));
    line.removeAttribute('data-placeholder');
    if (kind === 'heading') retag(line, isHeading(line) ? 'p' : 'h2');
    else if (isCheck(line)) setCheck(line, null);
    else setCheck(isHeading(line) ? retag(line, 'p') : line, false);
    caret.write(place);
    if (!caret.range()?.collapsed) return;
    // Setting the caret resets the styles that were switched on or off for the next letters. This restores them.
    for (const [index, style] of STYLES.entries()) {
      if (document.queryCommandState(style) !== styled[index]) document.execCommand(style);
    }
  }

  /** The photo or link that this input would delete. */
  function figureBeside(line: HTMLElement, inputType: string, offset?: number): Element | undefined {
    const before = offset === 0 && /^delete.*Backward$/.test(inputType) && line.previousElementSibling;
    const after =
      offset === readText(line).length && /^delete.*Forward$/.test(inputType) && line.nextElementSibling;
    return [before, after].find((beside) => beside && isFigureElement(beside)) || undefined;
  }

  /**
   * The empty line that this input would join with a line of text. The page only removes the empty line. The browser
   * would move the text into it, and the text would lose its look and its id.
   */
  function emptyLine(inputType: string): { empty: HTMLElement; text: HTMLElement } | undefined {
    const line = caret.line();
    if (!line || !caret.range()?.collapsed || caret.read()?.start.offset !== 0) return undefined;
    const backward = /^delete.*Backward$/.test(inputType);
    if (!backward && !/^delete.*Forward$/.test(inputType)) return undefined;
    const [empty, text] = backward ? [line.previousElementSibling, line] : [line, line.nextElementSibling];
    if (!empty || !text || [empty, text].some(isFigureElement)) return undefined;
    if (isTitle(empty) || isTitle(text) || readText(empty) !== '') return undefined;
    return { empty: empty as HTMLElement, text: text as HTMLElement };
  }

  /**
   * An arrow key can put the caret before the box of an item. If the browser writes or deletes something there, the
   * item breaks into two rows. So this moves the caret behind the box. Returns whether it did.
   */
  function leaveBox(line: HTMLElement): boolean {
    const range = caret.range();
    if (range?.startContainer !== line || !isBox(line.childNodes[range.startOffset] ?? null)) return false;
    const place = caret.read();
    if (!place || !sameContent(place.start, place.end)) return false;
    caret.putIn(line, 0);
    return true;
  }

  /** The page's own edit for this input, if the browser's would damage a title, a line, a box or a caption. */
  function insteadOf(inputType: string): (() => void) | undefined {
    const line = caret.line();
    if (!line) return undefined;
    if (leaveBox(line) && inputType === 'insertLineBreak') return enter;
    if (inputType === 'insertParagraph' && (isTitle(line) || isCheck(line))) return enter;
    if (/^insert(?:Paragraph|LineBreak)$/.test(inputType) && caption()) return enter;
    const offset = caret.range()?.collapsed ? caret.read()?.start.offset : undefined;
    const unchecks = isCheck(line) && offset === 0 && /^delete.*Backward$/.test(inputType);
    const lines = /^delete/.test(inputType) ? selectedLines() : undefined;
    if (lines) return isTitle(lines.upper) && lines.from === 0 ? makeRoom : deleteSelection;
    const joined = unchecks ? undefined : emptyLine(inputType);
    if (joined) {
      return () => {
        joined.empty.remove();
        caret.putIn(joined.text, 0);
      };
    }
    const next = line.nextElementSibling as HTMLElement | null;
    if (/^delete.*Forward$/.test(inputType) && next && isCheck(next) && offset === readText(line).length) {
      // The browser would only remove the box of the next line, and not join the two lines.
      return () => {
        setCheck(next, null);
        document.execCommand('forwardDelete');
      };
    }
    // Removes only the photo or link. The browser would also join the lines above and below it.
    const figure = isFigureElement(line) ? undefined : figureBeside(line, inputType, offset);
    if (figure) return () => figure.remove();
    return unchecks ? () => toggleLine('check') : undefined;
  }

  const cut = () => (insteadOf('deleteByCut') ?? deleteSelection)();

  return { insertFigure, selectedText, cut, paste, toggleLine, joinSelectedLines, insteadOf };
}
