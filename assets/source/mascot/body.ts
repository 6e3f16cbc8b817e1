import { blurred, haze, moved, oval, shape, sprayed, stroke, within } from '@/assets/source/paint';

export interface Skin {
  base: string;
  light: string;
  shade: string;
  blush: string;
}

export const ROSY: Skin = { base: '#FA4462', light: '#FF8585', shade: '#CC1A4E', blush: '#FFA9A3' };
export const INK = '#3A0A1E';

/**
 * The heart's outline, 320 wide and 266 high. The origin lies between its eyes, and the right half is a little
 * taller.
 */
export const OUTLINE = [
  'M-5 -84C-2 -81 2 -81 5 -85C20 -111 48 -127 80 -127C128 -127 160 -89 160 -38',
  'C160 38 88 98 22 133C8 141 -8 141 -22 133C-88 98 -160 38 -160 -35',
  'C-160 -85 -128 -121 -81 -121C-48 -121 -21 -107 -5 -84Z',
].join('');

export const body = (skin: Skin, details: string) =>
  within(
    [OUTLINE],
    shape(OUTLINE, skin.shade) +
      shape(OUTLINE, skin.base, `transform="translate(-8 -15)" ${sprayed(skin.base, 9, 0.7)}`) +
      // The spray leaves stray specks. This smooth layer covers them where the face will be.
      moved(shape(OUTLINE, skin.base, blurred(5)), -7, -13, 0, 0.86) +
      haze(-82, -72, 92, 70, skin.light) +
      haze(70, -88, 68, 46, skin.light) +
      stroke('-133 -58 8, -121 -82 13, -98 -97 10', '#FFFFFF', 'opacity=".8"') +
      oval(-78, -101, 5, 4.5, '#FFFFFF', 'opacity=".8"') +
      // The mascot's mark: a spark, worn like a hair clip.
      moved(spark(skin.shade), 110, -72, 14) +
      moved(spark(), 108, -76, 14) +
      details,
  );

export const spark = (colour = '#FFDC7A') =>
  shape(
    'M0 -21Q4 -4 19 0Q4 4 0 21Q-4 4 -19 0Q-4 -4 0 -21Z',
    colour,
    `stroke="${colour}" stroke-width="6" stroke-linejoin="round"`,
  );

/** A heart without a face, of the same shape and size as the mascot. */
export const plainHeart = (base: string, shade: string) =>
  within(
    [OUTLINE],
    shape(OUTLINE, shade) +
      shape(OUTLINE, base, `transform="translate(-14 -26)" ${blurred(12)}`) +
      stroke('-118 -44 22, -106 -72 28, -78 -84 22', '#FFFFFF', 'opacity=".75"'),
  );
