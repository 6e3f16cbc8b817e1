import type { NoteBlock, NoteImage, NoteLink, NoteNode } from '@/domain/records/notes';

/** A photo or a link, which stands between the lines of a note. */
export type NoteFigure = NoteImage | NoteLink;

export const isFigure = (node: NoteNode | NoteBlock): node is NoteFigure =>
  node.type === 'image' || node.type === 'link';

export const pictureOf = (figure: NoteFigure) => (figure.type === 'image' ? figure.uri : figure.imageUri);

export const noteMediaIdentity = (figure: NoteFigure) => pictureOf(figure) || figure.imageKey || '';
