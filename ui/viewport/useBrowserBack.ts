import { createContext, useContext, useLayoutEffect } from 'react';
import { watchBackKey } from '@/platform/input/backKey';
import { keyboard } from '@/platform/input/keyboard';
import { useLatest } from '@/platform/running/useLatest';
import { dispatchAndroidBack, registerAndroidBack } from './backRegistry';

/** How deep inside layers, such as sheets, a component lies. The back key closes the deepest layer first. */
export const BrowserBackDepth = createContext(0);

/** False where the back key closes nothing, such as in a scene that is on its way out. */
export const BrowserBackActive = createContext(true);

/** While active, the back key (in a browser: Escape, Back) closes the calling component before what lies beneath it. */
export function useBrowserBack(active: boolean, close: () => void, depth?: number) {
  const around = useContext(BrowserBackDepth);
  const registers = useContext(BrowserBackActive) && active;
  const layer = depth ?? around;
  const closeLatest = useLatest(close);

  useLayoutEffect(() => {
    if (!registers) return;
    const unregister = registerAndroidBack(closeLatest, layer);
    // Every open layer adds such a listener, and the newest is asked first. That needn't be the deepest layer, so
    // `dispatchAndroidBack` decides which one closes.
    const stop = watchBackKey(() => dispatchAndroidBack(keyboard));
    return () => {
      stop();
      unregister();
    };
  }, [registers, layer, closeLatest]);
}
