import type { Every } from '@/domain/base/common';
import { isRecord, isText } from '@/domain/base/shapes';
import { cutText } from '@/domain/language/cutText';
import { imageURI, linkHost, linkURL, notePhotoURI } from '@/domain/links/linkPreview';
import type {
  Note,
  NoteBlock,
  NoteCheckNode,
  NoteDocument,
  NoteImage,
  NoteLink,
  NoteNode,
  NoteRun,
  NoteTextNode,
} from '@/domain/records/notes';

/**
 * The three forms in which notes hold their content, and the ways between them. Today's form is the document of the
 * rich-text editor. Notes of older versions have blocks, and the oldest ones a text with a list of checks.
 */

/**
 * How many lines a document may have, and how many characters a run (a piece of text in one style), a caption and the
 * title. The rest is cut off when the note is saved, so the editor warns the person before.
 */
export const NOTE_NODE_LIMIT = 500;
export const NOTE_RUN_LIMIT = 30_000;
export const NOTE_CAPTION_LIMIT = 500;
export const NOTE_TITLE_LIMIT = 80;

const LINK_TITLE_LIMIT = 180;
const LINK_DESCRIPTION_LIMIT = 400;

// --- Cleaning the lines, pictures and links of a document

/** Makes a valid document of whatever was stored or sent. */
export function cleanNoteNodes(nodes: unknown): NoteDocument {
  if (!Array.isArray(nodes)) return [];
  return nodes.slice(0, NOTE_NODE_LIMIT).flatMap((node) => cleanNode(node) ?? []);
}

type Fields = Record<string, unknown>;

function cleanNode(node: unknown): NoteNode | undefined {
  if (!isRecord(node) || !isText(node.id)) return undefined;
  const { id, type } = node;
  switch (type) {
    case 'paragraph':
    case 'heading':
      return { id, type, runs: cleanRuns(node.runs) } satisfies Every<NoteTextNode>;
    case 'check':
      return {
        id,
        type,
        runs: cleanRuns(node.runs),
        done: Boolean(node.done),
      } satisfies Every<NoteCheckNode>;
    case 'image':
      return cleanImage(id, node);
    case 'link':
      return cleanLink(id, node);
    default:
      return undefined;
  }
}

export function cleanRuns(runs: unknown): NoteRun[] {
  if (!Array.isArray(runs)) return [];
  return runs
    .filter((run) => isRecord(run) && isText(run.text))
    .map(({ text, bold, italic, underline }) => ({
      text: cutText(text, NOTE_RUN_LIMIT),
      ...(bold && { bold: true }),
      ...(italic && { italic: true }),
      ...(underline && { underline: true }),
    }));
}

function cleanImage(id: string, { caption, uri, imageKey }: Fields): Every<NoteImage> | undefined {
  const photo = isText(uri) ? notePhotoURI(uri) : undefined;
  const key = isText(imageKey) ? imageKey : '';
  if (!photo && !key) return undefined;
  return {
    id,
    type: 'image',
    caption: isText(caption) ? cutText(caption, NOTE_CAPTION_LIMIT) : '',
    uri: photo,
    imageKey: key || undefined,
  };
}

function cleanLink(id: string, fields: Fields): Every<NoteLink> | undefined {
  const url = isText(fields.url) ? linkURL(fields.url) : undefined;
  if (!url) return undefined;
  // Cut before the check for a blank title below: a title that begins with many spaces may be blank once it is cut.
  const title = isText(fields.title) ? cutText(fields.title, LINK_TITLE_LIMIT) : '';
  const { description, imageKey, preview } = fields;
  return {
    id,
    type: 'link',
    url,
    title: title.trim() ? title : cutText(linkHost(url), LINK_TITLE_LIMIT),
    description: isText(description) ? cutText(description, LINK_DESCRIPTION_LIMIT) : undefined,
    imageUri: isText(fields.imageUri) ? linkPicture(fields.imageUri, url) : undefined,
    imageKey: isText(imageKey) ? imageKey : undefined,
    preview: preview === 'ready' || preview === 'unavailable' ? preview : undefined,
  };
}

/**
 * The address of a link's picture, if it is one that notes can show. `uri` may be relative to that of the page, `url`.
 */
export function linkPicture(uri: string | undefined, url: string): string | undefined {
  return notePhotoURI(uri) ?? imageURI(uri, url);
}

export function lineText(node: NoteNode): string {
  return hasRuns(node) ? node.runs.map((run) => run.text).join('') : '';
}

export function hasRuns(node: NoteNode): node is NoteTextNode | NoteCheckNode {
  return node.type !== 'image' && node.type !== 'link';
}

// --- Converting older notes to documents, and back

/** A document in the older form of blocks. These have neither headings nor styles. */
export function documentBlocks(nodes: unknown): NoteBlock[] {
  const blocks: NoteBlock[] = [];
  for (const node of cleanNoteNodes(nodes)) {
    const { id } = node;
    const last = blocks[blocks.length - 1];
    if (!hasRuns(node)) {
      blocks.push(node);
    } else if (node.type === 'check') {
      const item = { id, text: lineText(node), done: node.done };
      if (last?.type === 'checklist') last.items.push(item);
      else blocks.push({ id, type: 'checklist', items: [item] });
    } else if (last?.type === 'text') {
      last.text += `\n${lineText(node)}`;
    } else {
      blocks.push({ id, type: 'text', text: lineText(node) });
    }
  }
  return blocks;
}

/** The content of an older note, which has no `document`, as blocks. */
export function olderBlocks({ id, blocks, text, checks }: Note): NoteBlock[] {
  if (blocks) return blocks;
  const items = (checks ?? []).map((check, index) => ({
    id: `${id}:item:${index}`,
    text: check.text,
    done: check.done,
  }));
  return [
    ...(text ? [{ id: `${id}:text`, type: 'text' as const, text }] : []),
    ...(items.length > 0 ? [{ id: `${id}:checks`, type: 'checklist' as const, items }] : []),
  ];
}

/** The lines of a note, whichever form it has. An older note may have more lines than a document can hold. */
export function legacyNodes(note: Note): NoteNode[] {
  return note.document ? cleanNoteNodes(note.document) : olderBlocks(note).flatMap(blockNodes);
}

function blockNodes(block: NoteBlock): NoteNode[] {
  switch (block.type) {
    case 'text':
      return block.text
        .split('\n')
        .map((text, line) => ({ id: `${block.id}:${line}`, type: 'paragraph', runs: [{ text }] }));
    case 'checklist':
      return block.items.map(({ id, text, done }) => ({ id, type: 'check', runs: [{ text }], done }));
    default:
      return [block];
  }
}

/** What the rich-text editor returns. Its `nodes` haven't been checked yet. */
export type EditorDocument = { title: string; nodes: unknown };

/** The note with what the editor wrote. It still has to be normalised. */
export function documentNote(note: Note, { title, nodes }: EditorDocument): Note {
  const document = cleanNoteNodes(nodes);
  return { ...note, title: titleOf(document, title), document, blocks: documentBlocks(document) };
}

/** Whether the title of a note is only the first line of its `text`, so that showing both would say it twice. */
export function namesNote(text: string, title: string): boolean {
  const [line = ''] = text.trim().split('\n', 1);
  return title !== '' && cutText(line.trim(), NOTE_TITLE_LIMIT).trimEnd() === title;
}

/** A note without a title is named after its first line, else after its first link. */
export function titleOf(document: NoteDocument, title = ''): string {
  const links = document.flatMap((node) => (node.type === 'link' ? node.title : []));
  for (const candidate of [title, ...document.map(lineText), ...links]) {
    // Trimmed before and after the cut, so that the result doesn't change when it goes through here again.
    const short = cutText(candidate.trim(), NOTE_TITLE_LIMIT).trimEnd();
    if (short) return short;
  }
  return 'Запись';
}
