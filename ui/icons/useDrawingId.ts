import { useId } from 'react';

/**
 * A unique id for a gradient, filter, pattern or clip path of this copy of a drawing. In a browser such ids hold for
 * the whole page, and a reference that ends at a hidden copy draws nothing.
 */
export function useDrawingId(name: string): string {
  return `${name}-${useId().replaceAll(':', '')}`;
}
