import type { DayStamp, LinkPreview, Person, Visibility } from '@/domain/base/common';

/** Which part of the picture the square cover shows. */
export type WishImageCrop = {
  /** The enlargement, from 1 to 4. At 1 the picture just covers the square. */
  scale: number;
  /** How far the picture's centre lies from the centre of the square. 1 is the length of the square's side. */
  x: number;
  y: number;
  /** The picture's width divided by its height. */
  aspectRatio: number;
};

/** All wishes are shared. Old ones may be stored without some of the fields, which `restoreWishes` adds. */
export type Wish = {
  id: string;
  title: string;
  /** Repeats the description. Older wishes have "Добавлено:" and a name here, and no description. */
  subtitle: string;
  description?: string;
  /** Empty for none. */
  category: string;
  /** A picture that comes with the application; may be empty. */
  imageKey?: string;
  imageUri?: string;
  imageCrop?: WishImageCrop;
  link?: string;
  linkPreview?: LinkPreview;
  done: boolean;
  visibility?: Visibility;
  /** Who added it. */
  owner?: Person;
  /** Whose wish it is. In new wishes, this is the `owner`. */
  author?: Person;
  sharedOnce?: boolean;
  createdAt?: number;
  updatedAt?: number;
  firstSharedAt?: number;
  firstSharedDay?: DayStamp;
};

/** The new wishes of one author and day, summed up in one message. */
export type WishDigest = {
  author: Person;
  day: DayStamp;
  /** Absent: all of that day. */
  wishIds?: string[];
};

/**
 * A wish's cover on the board. The board is a square of side 1, and covers may lie beyond its edges.
 * The order of the items is the order in which they are drawn.
 */
export type WishBoardItem = {
  wishId: string;
  /** The centre of the picture. */
  x: number;
  y: number;
  scale: number;
  /** Degrees, clockwise, from -180 up to 180. */
  rotation: number;
};

/** How far the board is moved (1 is its width at `scale` 1), and how far it is enlarged about its centre. */
export type WishBoardView = { x: number; y: number; scale: number };
