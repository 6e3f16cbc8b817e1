import type { ScrollViewProps, ViewStyle } from 'react-native';

/**
 * The properties by which a scroll view fades out at its foot, its head or both, over `length` points. Give its content
 * a padding of that length there, since a browser also fades content that can't be scrolled any further. Android takes
 * `fadingEdgeLength`, and a browser the style.
 */
export function fadingEdges(length: number, ends: 'head' | 'foot' | 'both' = 'foot') {
  const head = ends === 'foot' ? 'black' : `transparent, black ${length}px`;
  const foot = ends === 'head' ? 'black' : `black calc(100% - ${length}px), transparent`;
  return {
    fadingEdgeLength: { start: ends === 'foot' ? 0 : length, end: ends === 'head' ? 0 : length },
    style: {
      maskImage: `linear-gradient(${head}, ${foot})`,
    } as ViewStyle,
  } satisfies ScrollViewProps;
}
