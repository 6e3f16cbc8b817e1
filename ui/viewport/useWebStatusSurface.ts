import { useEffect } from 'react';
import { colourStatusSurface } from '@/platform/screen/statusSurface';

/** While active, a browser's own bars take this colour, unless a surface of a higher level has another. */
export function useWebStatusSurface(active: boolean, colour: string, level: number) {
  useEffect(() => (active ? colourStatusSurface(colour, level) : undefined), [active, colour, level]);
}
