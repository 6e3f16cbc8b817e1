import { drawing, stroke } from './paint';
import { dice } from './vector';

/** The side of the square piece of satin that a card repeats over its whole surface, in points. */
export const TILE = 96;

/** Threads of satin, all one way. Whatever leaves the tile on one side comes in on the other. */
export function satin(): string {
  const throwDice = dice(64);
  const threads = Array.from({ length: 2600 }, () => {
    const [x, y] = [throwDice() * TILE, throwDice() * TILE];
    const [length, width] = [2 + throwDice() * 5, 0.3 + throwDice() * 0.35];
    const bright = throwDice() < 0.6;
    const colour = bright ? '#FFF1E6' : '#1E0816';
    const look = `opacity="${((bright ? 0.1 : 0.05) + throwDice() * 0.12).toFixed(2)}"`;
    return [-TILE, 0, TILE]
      .flatMap((dx) => [-TILE, 0, TILE].map((dy) => [x + dx, y + dy] as const))
      .filter(([px, py]) => px > -16 && px < TILE + 16 && py > -16 && py < TILE + 16)
      .map(([px, py]) =>
        stroke(
          `${px} ${py} 0.1, ${px + length * 0.45} ${py - length * 0.27} ${width}, ${px + length * 0.9} ${py - length * 0.5} 0.1`,
          colour,
          look,
        ),
      )
      .join('');
  });
  return drawing([0, 0, TILE, TILE], threads.join(''));
}
