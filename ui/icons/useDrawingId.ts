import { useId } from 'react';

/**
 * A name for a gradient, filter, pattern or clip path that only this copy of a drawing has. A browser knows them by
 * the whole page, and one that lies in a hidden copy draws nothing.
 */
export function useDrawingId(name: string): string {
  return `${name}-${useId().replaceAll(':', '')}`;
}
