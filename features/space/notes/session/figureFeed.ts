import type { LinkPreview } from '@/domain/base/common';
import type { NoteLink, NoteNode } from '@/domain/records/notes';
import type { ToPage } from '@/features/space/notes/editorPage/messages';
import { isFigure, type NoteFigure, noteMediaIdentity } from '@/features/space/notes/editorPage/noteFigures';
import { applyNoteLinkPreview } from '@/store/notes/noteOperations';

export type FigureServices = {
  sourceFor(figure: NoteFigure): Promise<string | undefined>;
  requestLinkPreview(url: string): Promise<LinkPreview>;
};

/**
 * Loads the pictures of a note for its page, from the top. It takes only two at a time, since each may be a data URL of
 * some megabytes. A picture that fails is skipped.
 */
export async function streamNoteMedia(
  nodes: NoteNode[],
  resolve: FigureServices['sourceFor'],
  alive: () => boolean,
  deliver: (figure: NoteFigure, address: string) => void,
): Promise<void> {
  const left = nodes.filter(isFigure);
  const work = async () => {
    for (let figure = left.shift(); figure && alive(); figure = left.shift()) {
      const address = await resolve(figure).catch(() => undefined);
      if (address && alive()) deliver(figure, address);
    }
  };
  await Promise.all([work(), work()]);
}

/** Sends the page its figures, which are photos and links, and their pictures and previews as they arrive. */
export function createFigureFeed(
  services: FigureServices,
  send: (message: ToPage) => void,
  wanted: () => boolean,
) {
  const found = new Map<string, ToPage>();

  async function shown<Figure extends NoteFigure>(figure: Figure) {
    const displayUri = await services.sourceFor(figure).catch(() => undefined);
    return displayUri ? { ...figure, displayUri } : figure;
  }

  async function resolveLink(link: NoteLink, awaited = services.requestLinkPreview(link.url)): Promise<void> {
    const preview = await awaited;
    if (!wanted()) return;
    const note = { id: link.id, title: '', color: '', text: '', document: [link] };
    const [filled] = applyNoteLinkPreview(note, link.id, link.url, preview).document ?? [];
    if (filled === link || filled?.type !== 'link') return;
    const node = await shown(filled);
    if (wanted()) send({ type: 'updateMedia', node });
  }

  return {
    resolveLink,

    stream: (nodes: NoteNode[]) =>
      streamNoteMedia(nodes, services.sourceFor, wanted, (figure, uri) => {
        const message: ToPage = {
          type: 'displayMedia',
          id: figure.id,
          uri,
          source: noteMediaIdentity(figure),
        };
        found.set(figure.id, message);
        send(message);
      }),

    /** Called when a page has become ready. Sends it the pictures found so far, and loads missing previews. */
    catchUp(nodes: NoteNode[]): void {
      for (const message of found.values()) send(message);
      for (const node of nodes) {
        if (node.type === 'link' && !(node.imageUri && node.preview === 'ready')) void resolveLink(node);
      }
    },

    async insert(figure: NoteFigure): Promise<void> {
      const node = await shown(figure);
      if (wanted()) send({ type: 'insert', node });
    },
  };
}
