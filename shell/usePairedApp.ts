import { useEffect, useState } from 'react';
import { loadPairedParts } from './pairedParts';

type Loaded = Partial<typeof import('./PairedApp')> & { failure?: unknown };

/**
 * The application for two once it has loaded. `lazy` and `Suspense` would cost a third of a second: React holds back what
 * follows a fallback that has only just come.
 */
export function usePairedApp(wanted: boolean) {
  const [part, setPart] = useState<Loaded>();
  useEffect(() => {
    if (wanted) loadPairedParts().then(setPart, (failure: unknown) => setPart({ failure }));
  }, [wanted]);
  // For the error boundary.
  if (part?.failure) throw part.failure;
  return part?.PairedApp;
}
