import { uptime } from '@/domain/base/clocks';
import { sameContent } from '@/domain/base/sameContent';
import type { NoteNode } from '@/domain/records/notes';
import type { Caret } from './caret';
import type { PageDocument } from './messages';

const LONGEST_HISTORY = 80;
const TYPING_PAUSE = 700;

/** The edits that count as typing. A phone's keyboard reports nearly every word as a composition. */
const TYPING = /^(?:title|input:(?:insertText|insertCompositionText|deleteContent(?:Backward|Forward)))$/;

type Entry = { document: PageDocument; caret?: Caret };

/** The page's own undo. The browser's doesn't record what the page changes by itself, such as photos and ticks. */
export function createHistory(opened: PageDocument, clock = uptime) {
  const past: Entry[] = [];
  let current: Entry = { document: opened };
  let future: Entry[] = [];
  let lastEdit: { kind: string; at: number } | undefined;

  return {
    canUndo: () => past.length > 0,

    /** Typing without a pause is undone in one step. */
    record(document: PageDocument, kind: string, caret: Caret | undefined): void {
      if (sameContent(document, current.document)) return;
      const at = clock();
      const goesOn = TYPING.test(kind) && lastEdit?.kind === kind && at - lastEdit.at < TYPING_PAUSE;
      if (!goesOn) past.push(current);
      if (past.length >= LONGEST_HISTORY) past.shift();
      current = { document, caret };
      future = [];
      lastEdit = { kind, at };
    },

    /** Where the caret goes back to when the next edit is undone. */
    markCaret(caret: Caret | undefined): void {
      current.caret = caret ?? current.caret;
    },

    /** The entry to show. Undefined if there is nothing to undo or to redo. */
    move(step: 'undo' | 'redo'): Entry | undefined {
      const [from, to] = step === 'undo' ? [past, future] : [future, past];
      const entry = from.pop();
      if (!entry) return undefined;
      to.push(current);
      current = entry;
      lastEdit = undefined;
      return entry;
    },

    /** Puts the partner's changes into every step, so that no undo takes them away. */
    rebase(merge: (document: PageDocument) => PageDocument): void {
      for (const entry of [...past, current, ...future]) {
        const { nodes } = entry.document;
        const document = merge(entry.document);
        const moved = (place: Caret['start']) => {
          const id = nodes[place.line - 1]?.id;
          const line = document.nodes.findIndex((node) => node.id === id) + 1;
          return line > 0 ? { ...place, line } : place;
        };
        entry.document = document;
        entry.caret = entry.caret && { start: moved(entry.caret.start), end: moved(entry.caret.end) };
      }
    },

    /**
     * For a change that nobody typed, such as a link's preview. It goes into every step of the history, so that no
     * undo takes it away.
     */
    replaceNode(node: NoteNode): void {
      for (const entry of [...past, current, ...future]) {
        const nodes = entry.document.nodes.map((other) => (other.id === node.id ? node : other));
        entry.document = { ...entry.document, nodes };
      }
    },
  };
}
