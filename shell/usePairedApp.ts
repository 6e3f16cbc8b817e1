import { useEffect, useState } from 'react';
import { loadPairedParts } from './pairedParts';

type Loaded = Partial<typeof import('./PairedApp')> & { failure?: unknown };

/**
 * `PairedApp`, once it has loaded. With `lazy` and `Suspense` it would show a third of a second later: React doesn't
 * take a fallback away right after it has appeared.
 */
export function usePairedApp(wanted: boolean) {
  const [part, setPart] = useState<Loaded>();
  useEffect(() => {
    if (wanted) loadPairedParts().then(setPart, (failure: unknown) => setPart({ failure }));
  }, [wanted]);
  // `AppErrorBoundary` catches it.
  if (part?.failure) throw part.failure;
  return part?.PairedApp;
}
