import type { NoteEditorConfig, PageDocument } from '@/features/space/notes/editorPage/messages';

/** The addresses at which the page shows its pictures, by the ids of their nodes, and the fonts under `FONT_SOURCE`. */
export type PageSources = Record<string, string>;

export const FONT_SOURCE = '@fontCSS';

export type PageStart = {
  initial: PageDocument;
  sources: PageSources;
  keyboardVisible: boolean;
  contentInsets: { top: number; bottom: number };
};

export function editorConfig({
  initial,
  sources,
  keyboardVisible,
  contentInsets,
}: PageStart): NoteEditorConfig {
  return {
    title: initial.title,
    externalTitle: false,
    nativeTools: false,
    contentInsets: { ...contentInsets, keyboardVisible },
    fontCSS: sources[FONT_SOURCE] ?? '',
    nodes: initial.nodes.map((node) =>
      Object.hasOwn(sources, node.id) ? { ...node, displayUri: sources[node.id] } : node,
    ),
  };
}
