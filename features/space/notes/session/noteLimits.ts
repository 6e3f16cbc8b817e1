/*
 * Checks a reported document against the note's limits and returns the notice for the first one
 * exceeded, or undefined. The editing session compares that text with the previous notice, so an
 * unchanged one isn't repeated at each keystroke.
 */
import type { PageDocument } from '@/features/space/notes/editorPage/messages';
import {
  hasRuns,
  NOTE_CAPTION_LIMIT,
  NOTE_NODE_LIMIT,
  NOTE_RUN_LIMIT,
  NOTE_TITLE_LIMIT,
} from '@/store/notes/noteDocument';

/** What to tell the person when saving would cut something off. */
export function limitNotice({ title, nodes }: PageDocument): string | undefined {
  if (nodes.length > NOTE_NODE_LIMIT) {
    return `В заметке помещается ${NOTE_NODE_LIMIT} строк. Всё, что ниже, не сохранится.`;
  }
  // Each run is measured alone: two runs of exactly the limit in one paragraph pass.
  if (nodes.some((node) => hasRuns(node) && node.runs.some((run) => run.text.length > NOTE_RUN_LIMIT))) {
    return 'Абзац слишком длинный, его конец не сохранится. Раздели его на несколько.';
  }
  if (nodes.some((node) => node.type === 'image' && node.caption.length > NOTE_CAPTION_LIMIT)) {
    return `В подписи сохранятся первые ${NOTE_CAPTION_LIMIT} символов.`;
  }
  // Spaces around the title don't count, whereas a caption is measured untrimmed.
  return title.trim().length > NOTE_TITLE_LIMIT
    ? `В названии сохранятся первые ${NOTE_TITLE_LIMIT} символов.`
    : undefined;
}
