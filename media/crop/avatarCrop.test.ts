/*
 * Checks the crop geometry with plain numbers, without rendering anything. The cases share a
 * picture of 1000 by 500 pixels, mostly in a window of 240 points. At a scale of 1 a pixel then
 * takes up 240 / 500 = 0.48 points, and the expected values follow from that.
 */
import {
  avatarCropBounds,
  avatarCropRect,
  avatarPhotoDraftFrom,
  draggedAvatarCrop,
  restoredAvatarCrop,
} from './avatarCrop';

const wide = { width: 1000, height: 500 };

// 60 points are 60 / 0.48 = 125 pixels, so the left edge goes from 250 to 125. The y of 9 is
// dropped, because at a scale of 1 the height just fills the window.
test.each([
  [{ scale: 1, x: 0, y: 0 }, [250, 0, 500]],
  [{ scale: 1, x: 60, y: 9 }, [125, 0, 500]],
  [{ scale: 1, x: 500, y: 0 }, [0, 0, 500]],
  [{ scale: 2, x: 0, y: 0 }, [375, 125, 250]],
  [{ scale: 2, x: 999, y: -999 }, [0, 250, 250]],
])('the crop %j takes the pixels from %j on', (crop, [originX, originY, edge]) => {
  expect(avatarCropRect(crop, wide, 240)).toEqual({ originX, originY, width: edge, height: edge });
});

test('a finger pulls the picture as far as it goes, and no further', () => {
  const grip = { crop: { scale: 1, x: 10, y: 0 }, fingers: [{ x: 5, y: 5 }] };
  const pulled = (x: number) => draggedAvatarCrop(grip, [{ x, y: 80 }], wide, 240);
  // 35 + (10 - 5) = 40. The limit below is (1000 * 0.48 - 240) / 2 = 120.
  expect(pulled(35)).toEqual({ scale: 1, x: 40, y: 0 });
  expect(pulled(900)).toEqual({ scale: 1, x: 120, y: 0 });
});

test('what lies between two fingers stays there while they zoom', () => {
  const crop = { scale: 1.5, x: 20, y: -10 };
  const grip = {
    crop,
    fingers: [
      { x: 10, y: 0 },
      { x: 50, y: 0 },
    ],
  };
  const next = draggedAvatarCrop(
    grip,
    [
      { x: 5, y: 10 },
      { x: 65, y: 10 },
    ],
    wide,
    240,
  );
  // The fingers go from 40 to 60 points apart, and 1.5 * 60 / 40 = 2.25. The offsets stay within
  // their limits here; a clamped one would break the equalities below.
  expect(next.scale).toBeCloseTo(2.25);
  // The same place of the picture, first under (30, 0), then under (35, 10).
  expect((35 - next.x) / next.scale).toBeCloseTo((30 - crop.x) / crop.scale);
  expect((10 - next.y) / next.scale).toBeCloseTo((0 - crop.y) / crop.scale);
});

test('a stored draft goes on in a window of another size, unless it is broken', () => {
  const draft = { uri: 'file:///a.jpg', ...wide, side: 240, crop: { scale: 1, x: 60, y: 0 } };
  expect(restoredAvatarCrop(draft, 200)).toEqual({ scale: 1, x: 50, y: 0 });
  expect(avatarPhotoDraftFrom(JSON.parse(JSON.stringify(draft)))).toEqual(draft);
  for (const broken of [
    { ...draft, uri: 'https://a/b.jpg' },
    { ...draft, width: 0 },
    { ...draft, crop: undefined },
    { ...draft, crop: { scale: 1, x: Number.NaN, y: 0 } },
  ]) {
    // NaN is passed in directly, since JSON would turn it into null.
    expect(avatarPhotoDraftFrom(broken)).toBeUndefined();
  }
  expect(avatarCropBounds({ scale: 9, x: 0, y: 0 }, wide, 240).scale).toBe(4);
});
