import { useId } from 'react';

/**
 * A unique id for a gradient, filter, pattern or clip path in this copy of a drawing. In a browser such ids hold for
 * the whole page: copies with the same id would all use the gradient of the first one, and lose it when that is hidden.
 */
export function useDrawingId(name: string): string {
  return `${name}-${useId().replaceAll(':', '')}`;
}
