import { clamp } from '@/domain/base/numbers';

/** Which part of a picture a round window shows. */
export type AvatarCrop = {
  /** 1 when the shorter side of the picture just fills the window, up to 4. */
  scale: number;
  /** How far the picture's centre lies from the window's, in points. */
  x: number;
  y: number;
};

export type AvatarPhotoDraft = {
  uri: string;
  /** In pixels. */
  width: number;
  height: number;
  /** The width of the window in which the crop was made, in points. */
  side: number;
  crop: AvatarCrop;
};

export const INITIAL_AVATAR_CROP: AvatarCrop = { scale: 1, x: 0, y: 0 };

type Size = { width: number; height: number };

/** How many points one pixel of the picture takes up. At a `scale` of 1, the picture just covers the window. */
export const coverScale = ({ width, height }: Size, side: number, scale: number): number =>
  Math.max(side / width, side / height) * scale;

/** The nearest crop at which the window shows nothing outside the picture. */
export function avatarCropBounds(crop: AvatarCrop, image: Size, side: number): AvatarCrop {
  const scale = clamp(crop.scale, 1, 4);
  const cover = coverScale(image, side, scale);
  const offset = (value: number, length: number) => {
    const most = Math.max(0, (length * cover - side) / 2);
    // For a picture that can't move, `clamp` may give -0. This makes it 0.
    return (clamp(value, -most, most) || 0) + 0;
  };
  return { scale, x: offset(crop.x, image.width), y: offset(crop.y, image.height) };
}

/** The crop of a draft in a window of another size. */
export function restoredAvatarCrop(
  { crop, side: from, ...image }: AvatarPhotoDraft,
  side: number,
): AvatarCrop {
  const scaled = { scale: crop.scale, x: (crop.x * side) / from, y: (crop.y * side) / from };
  return avatarCropBounds(scaled, image, side);
}

/** The part of the picture that the window shows, in the picture's pixels. */
export function avatarCropRect(crop: AvatarCrop, image: Size, side: number) {
  const { scale, x, y } = avatarCropBounds(crop, image, side);
  const cover = coverScale(image, side, scale);
  const edge = Math.max(1, Math.min(image.width, image.height, Math.round(side / cover)));
  const start = (length: number, offset: number) =>
    clamp(Math.round((length - side / cover) / 2 - offset / cover), 0, length - edge);
  return { originX: start(image.width, x), originY: start(image.height, y), width: edge, height: edge };
}

export type Point = { x: number; y: number };

/**
 * The crop when one finger or two came down, and the places of these fingers, measured from the middle of the window.
 */
export type CropGrip = { crop: AvatarCrop; fingers: readonly Point[] };

/** One finger moves the picture. Two fingers also zoom it, around the point between them. */
export function draggedAvatarCrop(grip: CropGrip, fingers: readonly Point[], image: Size, side: number) {
  const [before, now] = [middle(grip.fingers), middle(fingers)];
  const apart = spread(grip.fingers);
  const scale = clamp(grip.crop.scale * (apart > 0 ? spread(fingers) / apart : 1), 1, 4);
  const zoom = scale / grip.crop.scale;
  const x = now.x + (grip.crop.x - before.x) * zoom;
  const y = now.y + (grip.crop.y - before.y) * zoom;
  return avatarCropBounds({ scale, x, y }, image, side);
}

function middle([first = { x: 0, y: 0 }, second = first]: readonly Point[]): Point {
  return { x: (first.x + second.x) / 2, y: (first.y + second.y) / 2 };
}

function spread([first, second]: readonly Point[]): number {
  return first && second ? Math.hypot(second.x - first.x, second.y - first.y) : 0;
}

/** Reads a stored draft. Undefined when it is damaged, or when its picture isn't stored on this device. */
export function avatarPhotoDraftFrom(value: unknown): AvatarPhotoDraft | undefined {
  const { uri, width, height, side, crop } = (value ?? {}) as Partial<AvatarPhotoDraft>;
  const isPicture = typeof uri === 'string' && /^(?:data:image\/[^;,]+;base64,|file:\/\/)/.test(uri);
  if (!isPicture || !isSize(width) || !isSize(height) || !isSize(side) || !crop) return undefined;
  if (![crop.scale, crop.x, crop.y].every(Number.isFinite)) return undefined;
  return { uri, width, height, side, crop: avatarCropBounds(crop, { width, height }, side) };
}

function isSize(value: unknown): value is number {
  return typeof value === 'number' && Number.isFinite(value) && value > 0;
}
