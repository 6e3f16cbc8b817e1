import type { ScrollViewProps, ViewStyle } from 'react-native';

/**
 * Has a scroll view fade out at its foot, its head or both, over so many points. Give its content as much room there, for
 * a browser fades also what can't be scrolled further. Android goes by the property, a browser by the style.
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
