type Four<T> = readonly [T, T, T, T];

/** How scrolling content fades out at an edge of the screen. Colours and stops run from top to bottom. */
export type ScrollEdgeMaterial = {
  /** How strong the blur is, from 0 to 100. */
  intensity: number;
  mask: Four<string>;
  maskStops: Four<number>;
  shade: Four<string>;
  shadeStops: Four<number>;
};

const paper = (alpha: string) => `rgba(23,21,22,${alpha})`;
const mirrored = <T>([a, b, c, d]: Four<T>): Four<T> => [d, c, b, a];

/** Dense at the border of the screen, clear towards the content. */
export function scrollEdgeMaterial(top: boolean, soft: boolean): ScrollEdgeMaterial {
  const mask: Four<string> = ['#000', '#000', 'rgba(0,0,0,.72)', 'transparent'];
  const alphas: Four<string> = soft ? ['.42', '.24', '.08', '0'] : ['.94', '.82', '.32', '0'];
  const shade: Four<string> = [paper(alphas[0]), paper(alphas[1]), paper(alphas[2]), paper(alphas[3])];
  return {
    intensity: soft ? 65 : 90,
    mask: top ? mask : mirrored(mask),
    maskStops: top ? [0, 0.5, 0.76, 1] : [0, 0.24, 0.5, 1],
    shade: top ? shade : mirrored(shade),
    shadeStops: top ? [0, 0.48, 0.75, 1] : [0, 0.25, 0.52, 1],
  };
}

/** The height of a `ScrollEdge` at a header or a band of this height. */
export function scrollEdgeHeight(height: number): number {
  return Math.max(0, height) + 12;
}

/** Higher than `scrollEdgeHeight`, for a header whose controls must never stand on bare content. */
export function headerScrollEdgeHeight(height: number): number {
  return scrollEdgeHeight(height) + 22;
}
