import type { ImageSourcePropType } from 'react-native';
import { twoDigits } from '@/domain/base/numbers';

const first: ImageSourcePropType = require('@/assets/games/dark2/art-01.jpg');
const second: ImageSourcePropType = require('@/assets/games/dark2/art-02.jpg');

const SUIT = 13;
/** The number of the one card in the deck that can't be played, and so has no picture. */
const UNPLAYED = 21;

/** There are two pictures for the four suits: the first and third have one, the second and fourth the other. */
const cards = Array.from({ length: 4 * SUIT }, (_, index) => index + 1)
  .filter((number) => number !== UNPLAYED)
  .map((number) => [`G2-${twoDigits(number)}`, Math.ceil(number / SUIT) % 2 ? first : second]);

/** The pictures of the second deck of wishes, by the ids of its cards. */
export const wishArtwork: Readonly<Record<string, ImageSourcePropType | undefined>> = {
  ...Object.fromEntries(cards),
  'G2-JOKER-M': second,
  'G2-JOKER-F': second,
};
