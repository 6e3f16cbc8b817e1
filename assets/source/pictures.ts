/*
 * Builds the list of image files to render, each with its path, pixel size and a function that
 * returns the markup. One helper frames a mascot drawing with a box and derives the height from
 * it; the other puts a scene on the stage at 1080 by 720. The remaining entries bring their own
 * draw function and size. Entries hold their function uncalled, so a file can be picked by name
 * before any work on it starts.
 */
import { fire } from './mascot/fire';
import { flirt, hand, heartHug, heartHugPieces, hug, peek, welcome } from './mascot/poses';
import { series } from './mascot/series';
import { drawing, moved } from './paint';
import { satin, TILE } from './satin';
import { book } from './scenes/book';
import { cabin } from './scenes/cabin';
import { camera } from './scenes/camera';
import { city } from './scenes/city';
import { dinner } from './scenes/dinner';
import { nature } from './scenes/nature';
import { pottery } from './scenes/pottery';
import { practices } from './scenes/practices';
import { restaurant } from './scenes/restaurant';
import { stage } from './scenes/stage';
import { ajar, nightcap } from './scenes/wishes';

export interface Picture {
  /** The path of the file within `assets/`. */
  file: string;
  width: number;
  height: number;
  draw: () => string;
}

/**
 * The area of the drawing's own coordinates that fills the image; [-218, -228, 464, 464] runs from
 * -218 to 246 across.
 */
type Box = readonly [x: number, y: number, width: number, height: number];

/**
 * The height follows from the box, so the picture keeps its proportions: fire is 1080 wide with a
 * box of 1125 by 500, which gives 480.
 */
const mascots = (name: string, width: number, box: Box, draw: () => string): Picture => ({
  file: `mascot/${name}.png`,
  width,
  height: Math.round((width * box[3]) / box[2]),
  draw: () => drawing(box, draw()),
});

/**
 * Unlike a mascot's name, this one carries its extension, because the renderer picks JPEG or PNG
 * by it.
 */
const photo = (name: string, scene: () => string): Picture => ({
  file: `photos/${name}`,
  width: 1080,
  height: 720,
  draw: () => stage(scene()),
});

export const pictures: Picture[] = [
  mascots('generated/native/hand', 600, [-218, -228, 464, 464], hand),
  mascots('generated/native/flirt', 600, [-218, -228, 464, 464], flirt),
  mascots('generated/native/hug', 720, [-180, -190, 400, 400], hug),
  // Of this picture, the page of the daily bonus shows only what lies between 18 and 84 per cent of the height.
  mascots('generated/native/welcome', 1080, [-265, -288, 530, 530], welcome),
  mascots('generated/native/peek', 1080, [0, 0, 300, 100], () =>
    (['whole', 'shut', 'smile'] as const).map((frame, index) => moved(peek(frame), index * 100, 0)).join(''),
  ),
  mascots('generated/native/heart-hug', 1024, [0, 0, 512, 512], heartHug),
  ...(['cold', 'normal', 'warm'] as const).map((mood) =>
    mascots(`activity-series/native/${mood}`, 1270, [0, 0, 1270, 845], () => series(mood)),
  ),
  mascots('activity-series/native/fire', 1080, [0, 0, 1125, 500], fire),
  photo('dinner.jpg', restaurant),
  photo('cabin.jpg', cabin),
  photo('dinner-generated.png', dinner),
  photo('city.jpg', city),
  photo('pottery.jpg', pottery),
  photo('nature.jpg', nature),
  photo('book.jpg', book),
  photo('camera.jpg', camera),
  ...practices.map(({ topic, draw }) => ({ file: `scenarios/${topic}.jpg`, width: 480, height: 360, draw })),
  ...[1, 2, 3].map((scale) => ({
    file: `textures/activity-satin-grain${scale > 1 ? `@${scale}x` : ''}.png`,
    width: TILE * scale,
    height: TILE * scale,
    draw: satin,
  })),
  { file: 'games/dark2/art-01.jpg', width: 1000, height: 900, draw: ajar },
  { file: 'games/dark2/art-02.jpg', width: 1000, height: 900, draw: nightcap },
];

/** Files that the application reads beside a picture: the outlines along which it cuts that picture into parts. */
export const outlines = { 'mascot/generated/native/heart-hug.json': heartHugPieces };
