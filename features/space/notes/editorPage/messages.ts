import type { NoteBase, NoteLink, NoteNode, NoteVersion } from '@/domain/records/notes';
import type { NoteFigure } from './noteFigures';

/** The messages between the screen of the note editor and its web page, as JSON. The page itself stores nothing. */

/** A note as the page reports it: before `cleanNoteNodes` checks it, and without any `displayUri`. */
export type PageDocument = NoteVersion;

/** A node with the address from which the page shows its picture. It may be a data URL, which contains the picture. */
export type Shown<Node> = Node & { displayUri?: string };

export type Command = 'heading' | 'bold' | 'italic' | 'underline' | 'check' | 'link' | 'photo';

/** The room that the page leaves free: at the top for the screen's header, and below for the phone's own bar. */
export type PageInsets = { top: number; bottom: number; keyboardVisible: boolean };

/** The height that the page's toolbar takes above the bottom inset. */
export const TOOLBAR_HEIGHT = 61;

export type NoteEditorConfig = {
  title: string;
  /** The screen has a title field of its own, and the page draws none. */
  externalTitle: boolean;
  contentInsets?: PageInsets;
  /** Declares the font faces. May be empty. */
  fontCSS: string;
  nodes: Shown<NoteNode>[];
  /** The screen has a toolbar of its own. The page hides its toolbar, and tells by "tools" which buttons are on. */
  nativeTools?: boolean;
};

export type FromPage =
  | { type: 'ready' }
  | { type: 'error'; message?: string }
  | {
      type: 'change';
      document: PageDocument;
      canUndo: boolean;
      historyRestored?: true;
      /** In reply to "merge". */
      merged?: true;
      /** Only in reply to "snapshot". */
      requestId?: string;
    }
  | { type: 'photo' | 'link'; selection: string }
  | { type: 'openPhoto'; id: string }
  | { type: 'openLink'; url: string }
  /** A link that has just been pasted, and has no preview yet. */
  | { type: 'resolveLink'; node: NoteLink }
  | { type: 'tools'; active: Command[] };

export type ToPage =
  | ({ type: 'layout' } & PageInsets)
  | { type: 'snapshot'; requestId: string }
  /** The partner has saved `theirs`. The page merges it with its own text. Both texts were made from `base`. */
  | { type: 'merge'; base: NoteBase; theirs: NoteVersion }
  | { type: 'insert'; node: Shown<NoteFigure> }
  | { type: 'undo' | 'redo' | 'focus' }
  | { type: 'setTitle'; title: string }
  /** `source` is the figure's `noteMediaIdentity` at the time when the address was asked for. */
  | { type: 'displayMedia'; id: string; uri: string; source: string }
  | { type: 'updateMedia'; node: Shown<NoteLink> }
  | { type: 'format'; name: Command };

export type NoteEditorMessage = FromPage | ToPage;

/** JSON that is safe inside a `<script>`: no character in it can end the element or a line of the code. */
export function scriptJson(value: NoteEditorConfig | ToPage): string {
  return JSON.stringify(value).replace(
    /[<\u2028\u2029]/g,
    (character) => `\\u${character.charCodeAt(0).toString(16).padStart(4, '0')}`,
  );
}
