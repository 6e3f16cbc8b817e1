import { hasEndlessWord } from '@/domain/language/piles';
import type { NoteCheckNode, NoteRun, NoteTextNode } from '@/domain/records/notes';
import { element } from './element';

/**
 * The lines of text. The title is an `h1`, a heading an `h2`, any other line a `p`; a check line has `data-done`,
 * and its box is drawn beside the text.
 */

export const isTitle = (line: Element) => line.tagName === 'H1';
export const isHeading = (line: Element) => line.tagName === 'H2';
export const isCheck = (line: HTMLElement) => line.dataset.done !== undefined;
export const isDone = (line: HTMLElement) => line.dataset.done === 'true';
export const isBox = (node: Node | null) => node instanceof Element && node.classList.contains('box');

// --- Making HTML elements for the lines of a note

export function drawLine(node: NoteTextNode | NoteCheckNode): HTMLElement {
  const line = element(node.type === 'heading' ? 'h2' : 'p', { 'data-id': node.id }, ...drawRuns(node.runs));
  if (hasEndlessWord(node.runs.map(({ text }) => text).join(''))) line.style.fontKerning = 'none';
  if (node.type === 'check') setCheck(line, node.done);
  return line;
}

export const drawTitle = (title: string) => element('h1', {}, ...drawRuns([{ text: title }]));

/** An empty line to type in. It belongs to the note only once something is written there. */
export const drawPlaceholder = () => element('p', { 'data-placeholder': '' }, element('br'));

function drawRuns(runs: NoteRun[]): (Node | string)[] {
  const drawn = runs.flatMap(({ text, bold, italic, underline }) => {
    let content = text.split(/(\n)/).flatMap((piece) => (piece === '\n' ? element('br') : piece || []));
    if (content.length === 0) return [];
    if (underline) content = [element('u', {}, ...content)];
    if (italic) content = [element('i', {}, ...content)];
    return bold ? element('b', {}, ...content) : content;
  });
  // A last row that is empty has no height, and no place for the caret, without a break of its own.
  const whole = runs.map((run) => run.text).join('');
  return whole === '' || whole.endsWith('\n') ? [...drawn, element('br')] : drawn;
}

/** Makes the line a check line with one box at its start, or with `null` a plain one. */
export function setCheck(line: HTMLElement, done: boolean | null): void {
  const boxes = [...line.querySelectorAll('.box')];
  const kept = done !== null && isBox(line.firstChild) ? boxes.shift() : undefined;
  for (const box of boxes) box.remove();
  if (done === null) {
    delete line.dataset.done;
    return;
  }
  const box =
    kept ??
    element('span', {
      class: 'box',
      contenteditable: 'false',
      role: 'checkbox',
      tabindex: '0',
      'aria-label': 'Отметить пункт',
    });
  if (!kept) line.prepend(box);
  box.setAttribute('aria-checked', String(done));
  box.setAttribute('aria-description', readText(line));
  line.dataset.done = String(done);
}

export function retag(line: HTMLElement, tag: 'h1' | 'h2' | 'p'): HTMLElement {
  setCheck(line, null);
  const { id } = line.dataset;
  const next = element(tag, id ? { 'data-id': id } : {}, ...line.childNodes);
  line.replaceWith(next);
  return next;
}

/** Gives an empty line the break that it needs to be seen. */
export function propOpen(line: HTMLElement): void {
  if (line.textContent || line.querySelector('br')) return;
  for (const child of [...line.childNodes]) if (!isBox(child)) child.remove();
  line.append(element('br'));
}

// --- Reading the text of a line from its HTML element

type Marks = Omit<NoteRun, 'text'>;

const isBlock = (node: Node | null) => /^(?:P|DIV|H1|H2|LI)$/.test(node?.nodeName ?? '');

function marksOf({ tagName, style }: HTMLElement, inherited: Marks): Marks {
  const heavy = style.fontWeight === 'bold' || Number(style.fontWeight) >= 600;
  const bold = inherited.bold || heavy || tagName === 'B' || tagName === 'STRONG';
  const italic = inherited.italic || style.fontStyle === 'italic' || tagName === 'I' || tagName === 'EM';
  const underline = inherited.underline || style.textDecorationLine.includes('underline') || tagName === 'U';
  return { ...(bold && { bold }), ...(italic && { italic }), ...(underline && { underline }) };
}

/** Reads a line as runs: pieces of text in one style each, as long as possible. A line break is a run of its own. */
export function readRuns(line: Node): NoteRun[] {
  const runs: NoteRun[] = [];
  const add = (text: string, marks: Marks) => {
    const last = runs[runs.length - 1];
    const alike =
      last?.bold === marks.bold && last?.italic === marks.italic && last?.underline === marks.underline;
    if (last && alike && text !== '\n' && last.text !== '\n') last.text += text;
    else runs.push({ text, ...marks });
  };
  const walk = (node: Node, marks: Marks) => {
    if (node instanceof Text) {
      for (const piece of node.data.split(/(\n)/)) if (piece) add(piece, marks);
    } else if (node.nodeName === 'BR') {
      add('\n', marks);
    } else if (node instanceof HTMLElement && !node.matches('.box, button, figure')) {
      const block = isBlock(node);
      if (block && node.previousSibling) add('\n', marks);
      for (const child of node.childNodes) walk(child, marksOf(node, marks));
      if (block && node.nextSibling && !isBlock(node.nextSibling)) add('\n', marks);
    }
  };
  for (const child of line.childNodes) walk(child, {});
  // After a line break at the very end, a browser shows no new row. So this break isn't part of the text.
  if (runs[runs.length - 1]?.text === '\n') runs.pop();
  return runs;
}

export const readText = (line: Node) =>
  readRuns(line)
    .map((run) => run.text)
    .join('');
