import type { ScrollViewProps, ViewStyle } from 'react-native';

/**
 * Has a scroll view fade out at its foot, or at both ends, over so many points. Give its content as much room there,
 * for a browser fades also what can't be scrolled further. Android goes by the property, a browser by the style.
 */
export function fadingEdges(length: number, ends: 'foot' | 'both' = 'foot') {
  const head = ends === 'both' ? `transparent, black ${length}px` : 'black';
  return {
    fadingEdgeLength: length,
    style: {
      maskImage: `linear-gradient(${head}, black calc(100% - ${length}px), transparent)`,
    } as ViewStyle,
  } satisfies ScrollViewProps;
}
