import type { MessageContent } from '@/domain/records/dialogue';

export type ContentKind = keyof MessageContent;

/**
 * Which kinds are pictures. A photo or drawing also becomes a `Memory` of the pair, unless its message holds content of
 * another kind as well.
 */
const isPicture: Record<ContentKind, boolean> = {
  imageUri: true,
  imageKey: true,
  drawing: true,
  voice: false,
  file: false,
  location: false,
  sharedNote: false,
  sharedWish: false,
};

const kinds = Object.keys(isPicture) as ContentKind[];

const has = (message: MessageContent, kind: ContentKind): boolean =>
  kind === 'drawing' ? Boolean(message.drawing?.length) : Boolean(message[kind]);

/** Whether there is anything beside words. */
export const hasContent = (message: MessageContent): boolean => kinds.some((kind) => has(message, kind));

/** Whether there is anything that is neither words nor a picture. */
export const hasMoreThanPictures = (message: MessageContent): boolean =>
  kinds.some((kind) => !isPicture[kind] && has(message, kind));
