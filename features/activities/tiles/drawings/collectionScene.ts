/*
 * Turns a cover's scene name and variant into a shape, mirroring the scene for odd variants so
 * that neighbours with the same scene can differ.
 */
import { afterHours, edgePlay, kiss, kissMark, lingerie, masks, silhouette } from './eveningScenes';
import { debate, doodle, hug, note, plot, scribble, sunrise, wishStar } from './everydayScenes';
import {
  clink,
  coupleClose,
  envelope,
  hands,
  instantPhoto,
  phone,
  ribbon,
  touch,
  wink,
} from './flirtingScenes';
import { flipped, place, type Shape, turned } from './shapes';

/** The scenes by the names that the covers of collections give. All are 200 wide and 150 high. */
export const scenes: Readonly<Record<string, Shape>> = {
  'after-hours': afterHours,
  'edge-play': edgePlay,
  sunrise,
  'wish-star': wishStar,
  debate,
  plot,
  masks,
  hug,
  touch,
  hands,
  phone,
  wink,
  'instant-photo': instantPhoto,
  clink,
  kiss,
  lingerie,
  silhouette,
  'couple-close': coupleClose,
  lips: kissMark,
  ribbon,
  doodle,
  scribble,
  envelope: turned(7, 100, 77, envelope),
  letter: turned(-9, 100, 77, envelope),
};

export function collectionScene(name = '', variant = 0): Shape {
  const odd = variant % 2 !== 0;
  // An unknown or absent name gives the tilted note. For an odd variant the tilt of −12 is
  // mirrored below as well.
  const scene = scenes[name] ?? turned(odd ? -12 : 9, 100, 70, note);
  // Flipping sends x to −x, and the shift by 200 brings it back: 30 becomes −30, then 170.
  return odd ? place({ x: 200 }, flipped(scene)) : scene;
}
