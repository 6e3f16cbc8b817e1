import { sameContent } from '@/domain/base/sameContent';
import type { NoteNode, NoteVersion } from '@/domain/records/notes';
import { createCaret } from './caret';
import { element, newId } from './element';
import { drawFigure, isFigureElement, withoutDisplay } from './figures';
import {
  drawLine,
  drawPlaceholder,
  drawTitle,
  isCheck,
  isDone,
  isHeading,
  isTitle,
  propOpen,
  readRuns,
  readText,
  retag,
  setCheck,
} from './lines';
import type { Shown } from './messages';
import { isFigure, type NoteFigure } from './noteFigures';

/** A browser that joins two lines adds these styles, to keep their looks. They are removed: the tag sets the look. */
const BORROWED_STYLES = [
  'font-family',
  'font-size',
  'line-height',
  'color',
  'background-color',
  'letter-spacing',
];

/** Whether the text of a line stays the same. A tick changes only the box beside it. */
const keepsText = (before: NoteNode | undefined, node: NoteNode): boolean =>
  sameContent(
    before?.type === 'check' && node.type === 'check' ? { ...before, done: node.done } : before,
    node,
  );

/** The editable element, with functions that draw a document there and read it back. */
export function createWritingArea(hasTitle: boolean) {
  const area = element('div', {
    class: 'writing',
    contenteditable: 'true',
    spellcheck: 'true',
    role: 'textbox',
    'aria-multiline': 'true',
    'aria-label': 'Заметка',
  });
  const caret = createCaret(area);
  /** Every figure that the page has been given, also the removed ones: an undo brings them back. */
  const figures = new Map<string, Shown<NoteFigure>>();
  const lines = () => [...area.children] as HTMLElement[];

  function drawNode(node: Shown<NoteNode>): HTMLElement {
    if (!isFigure(node)) return drawLine(node);
    figures.set(node.id, node);
    return drawFigure(node);
  }

  function draw(title: string, nodes: Shown<NoteNode>[]): void {
    area.replaceChildren(...(hasTitle ? [drawTitle(title)] : []), ...nodes.map(drawNode));
    if (nodes.length === 0) area.append(drawPlaceholder());
    tidy();
  }

  /** Changes what is drawn from one version to the next, without touching the lines whose text stays the same. */
  function redraw(from: NoteVersion, { title, nodes }: NoteVersion): void {
    const caretLine = caret.line();
    const offset = caret.read()?.start.offset ?? 0;
    const [first, ...rest] = lines();
    if (hasTitle && first && title !== from.title) first.replaceWith(drawTitle(title));

    const standing = new Map(from.nodes.map((node) => [node.id, node]));
    const staying = new Set(
      nodes.filter((node) => keepsText(standing.get(node.id), node)).map(({ id }) => id),
    );
    const drawn = new Map(rest.flatMap((line) => (line.dataset.id ? [[line.dataset.id, line]] : [])));
    for (const [id, line] of drawn) if (standing.has(id) && !staying.has(id)) line.remove();
    let next = hasTitle ? area.children[1] : area.children[0];
    for (const node of nodes) {
      const line = staying.has(node.id) ? drawn.get(node.id) : undefined;
      if (line) {
        if (node.type === 'check') setCheck(line, node.done);
        if (line !== next) area.insertBefore(line, next ?? null);
        next = line.nextElementSibling ?? undefined;
      } else {
        const displayUri = figures.get(node.id)?.displayUri;
        area.insertBefore(drawNode({ ...node, ...(displayUri && { displayUri }) }), next ?? null);
      }
    }
    tidy();
    if (!caretLine || caretLine.isConnected) return;
    const { id } = caretLine.dataset;
    const line = isTitle(caretLine)
      ? area.firstElementChild
      : lines().find((other) => other.dataset.id === id);
    if (line) caret.putIn(line, offset);
  }

  /** The first line takes the place of a title that was deleted. */
  function restoreTitle(): void {
    const [first] = lines();
    if (first && isTitle(first)) return;
    const title = first && !isFigureElement(first) ? retag(first, 'h1') : drawTitle('');
    area.prepend(title);
    if (area.children.length === 1) area.append(drawPlaceholder());
    caret.putIn(title, Infinity);
  }

  /** Mends what the browser's own editing leaves behind. A line that is in order is not touched. */
  function tidy(): void {
    for (const child of [...area.childNodes]) {
      if (child instanceof HTMLElement && child.matches('p, div, h1, h2, figure')) continue;
      const holdsCaret = child.contains(caret.range()?.startContainer ?? null);
      const line = element('p');
      child.replaceWith(...(child.textContent?.trim() ? [line] : []));
      line.append(child);
      if (holdsCaret && line.isConnected) caret.putIn(line, Infinity);
    }
    if (hasTitle) restoreTitle();
    for (const [index, line] of lines().entries()) {
      if (isFigureElement(line)) continue;
      if (isTitle(line) && (index > 0 || !hasTitle)) {
        const place = caret.read();
        retag(line, 'p');
        caret.write(place);
        continue;
      }
      setCheck(line, isCheck(line) ? isDone(line) : null);
      propOpen(line);
      if (isTitle(line)) line.toggleAttribute('data-empty', readText(line) === '');
    }
    for (const { style } of area.querySelectorAll<HTMLElement>('[style]')) {
      for (const name of BORROWED_STYLES) style.removeProperty(name);
    }
    const last = area.lastElementChild;
    if (!last || isFigureElement(last)) area.append(drawPlaceholder());
  }

  function readLine(line: HTMLElement, taken: Set<string>): NoteNode | undefined {
    if (isFigureElement(line)) {
      const figure = figures.get(line.dataset.id ?? '');
      const node = figure && withoutDisplay<NoteFigure>(figure);
      const caption = line.querySelector('figcaption');
      return node?.type === 'image' && caption ? { ...node, caption: readText(caption) } : node;
    }
    const runs = readRuns(line);
    if (line.hasAttribute('data-placeholder') && runs.length === 0) return undefined;
    // When the browser has split a line, both halves have its id. The first half that has some text keeps it.
    const { id: known } = line.dataset;
    const next = line.nextElementSibling as HTMLElement | null;
    const isNew = !known || taken.has(known) || (runs.length === 0 && next?.dataset.id === known);
    const id = isNew ? newId() : known;
    line.dataset.id = id;
    taken.add(id);
    if (isCheck(line)) return { id, type: 'check', runs, done: isDone(line) };
    return { id, type: isHeading(line) ? 'heading' : 'paragraph', runs };
  }

  function read(): { title: string | undefined; nodes: NoteNode[] } {
    tidy();
    const all = lines();
    const title = hasTitle ? all.shift() : undefined;
    const taken = new Set<string>();
    return { title: title && readText(title), nodes: all.flatMap((line) => readLine(line, taken) ?? []) };
  }

  return {
    area,
    caret,
    figures,
    drawNode,
    draw,
    redraw,
    read,
    figureElement: (id: string) => lines().find((line) => isFigureElement(line) && line.dataset.id === id),
  };
}

export type WritingArea = ReturnType<typeof createWritingArea>;
