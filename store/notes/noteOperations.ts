import type { Every, LinkPreview } from '@/domain/base/common';
import { fieldOf } from '@/domain/base/edits';
import { sameContent } from '@/domain/base/sameContent';
import { linkHost, linkURL, notePhotoURI } from '@/domain/links/linkPreview';
import type { Note, NoteBlock, NoteImage, NoteLink, NoteNode } from '@/domain/records/notes';
import { lineFields, type NoteBody, noteFields } from '@/domain/records/writtenFields';
import {
  cleanNoteNodes,
  documentBlocks,
  hasRuns,
  legacyNodes,
  lineText,
  linkPicture,
  namesNote,
  olderBlocks,
} from './noteDocument';

/** The content of a note as blocks, whichever form the note has. */
export function noteBlocks(note: Note): NoteBlock[] {
  return note.document ? documentBlocks(note.document) : olderBlocks(note);
}

// --- Cleaning and comparing notes

/** Cleans a note's content, and fills the fields that older versions read: `blocks`, `text` and `checks`. */
export function normalizeNote(note: Note): Note {
  const blocks = noteBlocks(note).flatMap((block) => {
    // In a document even an empty line is there on purpose.
    if (note.document && block.type === 'text') return block;
    return normalizeBlock(block) ?? [];
  });
  const checks = blocks
    .flatMap((block) => (block.type === 'checklist' ? block.items : []))
    .map(({ text, done }) => ({ text, done }));
  const next: Note = {
    ...note,
    ...(note.document && { document: cleanNoteNodes(note.document) }),
    blocks,
    text: blocks.flatMap((block) => (block.type === 'text' ? block.text : [])).join('\n\n'),
    checks: checks.length > 0 ? checks : undefined,
    kind: checks.length > 0 ? 'list' : 'note',
  };
  return sameContent(note, next) ? note : next;
}

function normalizeBlock(block: NoteBlock): NoteBlock | undefined {
  const { id } = block;
  switch (block.type) {
    case 'text': {
      const text = block.text.trim();
      const url = linkURL(text);
      // Before the editor had links, an address alone was how to write one.
      if (url) return { id, type: 'link', url, title: linkHost(url), preview: 'unavailable' };
      return text ? { id, type: 'text', text } : undefined;
    }
    case 'checklist': {
      const items = block.items
        .map((item) => ({ ...item, text: item.text.trim() }))
        .filter((item) => item.text !== '');
      return items.length > 0 ? { ...block, items } : undefined;
    }
    case 'image':
      return normalizeImage(block);
    default:
      return normalizeLink(block);
  }
}

function normalizeImage({ id, caption, uri, imageKey }: NoteImage): NoteImage | undefined {
  const photo = notePhotoURI(uri);
  if (!photo && !imageKey) return undefined;
  return {
    id,
    type: 'image',
    caption: caption.trim(),
    ...(photo && { uri: photo }),
    ...(imageKey && { imageKey }),
  };
}

function normalizeLink(link: NoteLink): NoteLink | undefined {
  const url = linkURL(link.url);
  if (!url) return undefined;
  const description = link.description?.trim();
  const imageUri = linkPicture(link.imageUri, url);
  return {
    id: link.id,
    type: 'link',
    url,
    title: link.title.trim() || new URL(url).hostname,
    ...(description && { description }),
    ...(imageUri && { imageUri }),
    ...(link.imageKey && { imageKey: link.imageKey }),
    ...(link.preview && { preview: link.preview }),
  };
}

/** The fields of a record that people can change. A save leaves all others as they are. */
const writtenIn = (record: object, fields: object) =>
  Object.fromEntries(
    Object.entries(fields).flatMap(([field, how]) =>
      how === 'apart' ? [] : [[field, fieldOf(record, field)]],
    ),
  );

/** Equal for two notes exactly when a person would find no difference between them. */
export function noteContentKey(note: Note): string {
  const normal = normalizeNote(note);
  const { visibility = 'shared' } = normal;
  // If all of this stays the same, `saveNote` ignores the save.
  return JSON.stringify([
    { ...writtenIn(normal, noteFields), visibility },
    ...legacyNodes(normal).map(nodeContent),
  ]);
}

/**
 * The stored note, with those fields of `given` that people can edit. The other fields stay as stored: in `given` they
 * may be missing or out of date.
 */
export function withWriting(stored: Note, given: Note): Note {
  const { document, blocks, text, checks } = given;
  const body: Every<Pick<Note, NoteBody>> = { document, blocks, text, checks };
  return { ...stored, ...writtenIn(given, noteFields), ...body };
}

function nodeContent(node: NoteNode): object {
  const runs = hasRuns(node) ? node.runs.filter((run) => run.text) : undefined;
  return { ...writtenIn(node, lineFields), runs };
}

// --- Ticking items, moving blocks and adding link previews

/** The lines that the entries of the note's `checks` stand for. */
const checkNodes = (nodes: NoteNode[]) =>
  nodes.filter((node) => node.type === 'check' && lineText(node).trim() !== '');

/** The ids of the lines that the entries of `checks` stand for. None for older notes, which have no document. */
export const checkLines = ({ document }: Note): string[] =>
  checkNodes(cleanNoteNodes(document)).map(({ id }) => id);

/** Ticks or unticks an item of a note. `index` is its place in the note's `checks`, where blank items don't count. */
export function toggleNoteCheck(note: Note, index: number): Note {
  const { checks, document, blocks } = note;
  if (!Number.isInteger(index) || !checks?.[index]) return note;
  const flip = <Item extends { done: boolean }>(item: Item): Item => ({ ...item, done: !item.done });

  if (document) {
    const nodes = cleanNoteNodes(document);
    const target = checkNodes(nodes)[index];
    return normalizeNote({
      ...note,
      document: nodes.map((node) => (node === target && node.type === 'check' ? flip(node) : node)),
    });
  }
  if (blocks) {
    const items = blocks.flatMap((block) => (block.type === 'checklist' ? block.items : []));
    const target = items.filter((item) => item.text.trim())[index];
    return normalizeNote({
      ...note,
      blocks: blocks.map((block) =>
        block.type === 'checklist'
          ? { ...block, items: block.items.map((item) => (item === target ? flip(item) : item)) }
          : block,
      ),
    });
  }
  return { ...note, checks: checks.map((check, at) => (at === index ? flip(check) : check)) };
}

export function moveNoteBlock(blocks: NoteBlock[], id: string, offset: number): NoteBlock[] {
  const from = blocks.findIndex((block) => block.id === id);
  const block = blocks[from];
  const other = blocks[from + offset];
  if (!block || !other || block === other) return blocks;
  const moved = [...blocks];
  moved[from] = other;
  moved[from + offset] = block;
  return moved;
}

/** Fills in what the person left out of a link. `url` is the address that the preview was loaded for. */
export function applyNoteLinkPreview(note: Note, nodeId: string, url: string, preview: LinkPreview): Note {
  if (preview.url !== url || preview.preview !== 'ready') return note;
  const fill = <Entry extends NoteNode | NoteBlock>(entry: Entry): Entry => {
    if (entry.type !== 'link' || entry.id !== nodeId || linkURL(entry.url) !== url) return entry;
    const named = entry.title.trim() !== '' && entry.title !== linkHost(url);
    const picture = entry.imageKey ? undefined : linkPicture(preview.imageUri, url);
    return {
      ...entry,
      title: named ? entry.title : preview.title.trim() || entry.title,
      description: entry.description || preview.description?.trim() || undefined,
      imageUri: entry.imageUri ?? picture,
      preview: 'ready',
    };
  };

  // If the note has a document, `normalizeNote` makes its blocks from that.
  const next = note.document
    ? { ...note, document: note.document.map(fill) }
    : { ...note, blocks: note.blocks?.map(fill) };
  return sameContent(note, next) ? note : normalizeNote(next);
}

// --- The pictures, links and text of a note

export function noteMedia(note: Note): NoteBlock[] {
  return noteBlocks(note).filter(({ type }) => type === 'image' || type === 'link');
}

/** The note as plain text. Blank when there is nothing in it. */
export function noteShareText(note: Note): string {
  const texts = noteBlocks(note).map(blockText);
  const title = namesNote(texts[0] ?? '', note.title) ? '' : note.title;
  return [title, ...texts].filter(Boolean).join('\n\n');
}

function blockText(block: NoteBlock): string {
  switch (block.type) {
    case 'text':
      return block.text;
    case 'checklist':
      return block.items.map(({ text, done }) => `${done ? '☑' : '☐'} ${text}`).join('\n');
    case 'link':
      return [block.title, block.url, block.description].filter(Boolean).join('\n');
    default:
      return block.caption ? `Фото: ${block.caption}` : 'Фото в записи';
  }
}
