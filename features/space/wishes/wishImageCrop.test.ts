import { saveWishImageCrop, wishImageCropFrom, wishImageFrame } from './wishImageCrop';

test.each([
  [
    { scale: 0.5, x: 0, y: 0, aspectRatio: 1 },
    { scale: 1, x: 0, y: 0, aspectRatio: 1 },
  ],
  [
    { scale: 1, x: 3, y: -3, aspectRatio: 2 },
    { scale: 1, x: 0.5, y: 0, aspectRatio: 2 },
  ],
  [
    { scale: 2, x: -3, y: 3, aspectRatio: 0.5 },
    { scale: 2, x: -0.5, y: 1.5, aspectRatio: 0.5 },
  ],
  [{ scale: 1, x: 0, y: 0, aspectRatio: 0 }, undefined],
  [{ scale: 1, x: '0', y: 0, aspectRatio: 1 }, undefined],
  [null, undefined],
])('the stored crop %j is read as %j', (stored, read) => {
  expect(wishImageCropFrom(stored)).toEqual(read);
});

test('a thumbnail shows what the larger window showed', () => {
  const crop = saveWishImageCrop({ scale: 2, x: 60, y: -120 }, { width: 800, height: 400 }, 240);
  expect(wishImageFrame(crop, 240)).toEqual({ width: 960, height: 480, left: -300, top: -240 });
  expect(wishImageFrame(crop, 60)).toEqual({ width: 240, height: 120, left: -75, top: -60 });
  expect(wishImageFrame(crop, 0)).toBeUndefined();
});
