import type { NoteBlock, NoteImage, NoteLink, NoteNode } from '@/domain/records/notes';

/** What stands between the lines of a note. */
export type NoteFigure = NoteImage | NoteLink;

export const isFigure = (node: NoteNode | NoteBlock): node is NoteFigure =>
  node.type === 'image' || node.type === 'link';

export const pictureOf = (figure: NoteFigure) => (figure.type === 'image' ? figure.uri : figure.imageUri);

/** Tells one picture of a figure from the next, so that a late address of the earlier one is not shown. */
export const noteMediaIdentity = (figure: NoteFigure) => pictureOf(figure) || figure.imageKey || '';
