import { fieldsOf, isFiniteNumber } from '@/domain/base/shapes';
import type { WishImageCrop } from '@/domain/records/wishes';
import { type AvatarCrop, avatarCropBounds, coverScale } from '@/media/crop/avatarCrop';
import type { PictureSize } from '@/platform/files/pictures';

// A crop's `x` and `y` are stored as shares of the crop window's side, so that covers of any size show the same part.

/** Corrects a crop so that the picture fills the window. Returns undefined if `crop` is no crop at all. */
export function wishImageCropFrom(crop: unknown): WishImageCrop | undefined {
  const { scale, x, y, aspectRatio } = fieldsOf(crop);
  if (!isFiniteNumber(scale) || !isFiniteNumber(x) || !isFiniteNumber(y)) return undefined;
  if (!isFiniteNumber(aspectRatio) || aspectRatio <= 0) return undefined;
  return { ...avatarCropBounds({ scale, x, y }, { width: aspectRatio, height: 1 }, 1), aspectRatio };
}

/** Turns what a crop window of `side` points reports into what is stored with a wish. */
export function saveWishImageCrop({ scale, x, y }: AvatarCrop, size: PictureSize, side: number) {
  return wishImageCropFrom({ scale, x: x / side, y: y / side, aspectRatio: size.width / size.height });
}

/** The size and the place of the whole picture, so that a square window with this side shows the chosen part. */
export function wishImageFrame(stored: WishImageCrop | undefined, side: number) {
  const crop = wishImageCropFrom(stored);
  if (!crop || side <= 0) return undefined;
  const height = coverScale({ width: crop.aspectRatio, height: 1 }, side, crop.scale);
  const width = crop.aspectRatio * height;
  return {
    width,
    height,
    left: (side - width) / 2 + crop.x * side,
    top: (side - height) / 2 + crop.y * side,
  };
}
