import { Asset } from 'expo-asset';
import { useEffect, useState } from 'react';
import type { FacesState } from './useFaces';

/**
 * For how many milliseconds at most the screen stays covered while the fonts load. Fonts from the browser's cache need
 * less. On a first visit they need longer, so the page shows its texts at once, in a fallback font.
 */
const patience = () => (isFirstVisit() ? 0 : 300);

/** Whether the page's scripts came over the network. Those from the browser's cache have a `transferSize` of 0. */
const isFirstVisit = () =>
  performance
    .getEntriesByType('resource')
    .some(
      (entry) =>
        entry instanceof PerformanceResourceTiming &&
        entry.initiatorType === 'script' &&
        entry.transferSize > 0,
    );

export function useFaces(
  faces: Readonly<Record<string, number | string>>,
  first: readonly string[],
): FacesState {
  const [settled, setSettled] = useState(false);
  useEffect(() => {
    const registered = Object.entries(faces).map(([name, module]) => {
      // Icons have no fallback font.
      const display = name === 'feather' ? 'block' : 'swap';
      const face = new FontFace(name, `url(${JSON.stringify(Asset.fromModule(module).uri)})`, { display });
      document.fonts.add(face);
      return { name, face };
    });
    const load = async (wanted: typeof registered) =>
      void (await Promise.allSettled(wanted.map(({ face }) => face.load())));
    const settle = () => setSettled(true);
    const timer = setTimeout(settle, patience());
    load(registered.filter(({ name }) => first.includes(name)))
      .then(settle)
      .then(() => load(registered));
    return () => clearTimeout(timer);
  }, [faces, first]);
  return { drawable: true, coming: !settled };
}
