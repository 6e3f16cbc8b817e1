import { createContext, useContext, useEffect, useLayoutEffect, useRef } from 'react';
import { createPortal } from 'react-dom';
import { watchBackKey } from '@/platform/input/backKey';
import { focusOn, giveFocusBack } from '@/platform/input/focusReturn.web';
import { useLatest } from '@/platform/running/useLatest';
import { useCoveringWindow } from './coveringWindows';
import type { ModalWindowProps } from './modalWindow';

export type { ModalWindowProps };

type OpenWindow = {
  element: HTMLElement;
  level: number;
  /** What had the focus when it opened. */
  before: Element | null;
};

/** The open windows, lowest first. */
const open: OpenWindow[] = [];

/** Only the topmost window can be reached, whether by pointer, by keyboard or by a screen reader. */
function shutOffTheRest() {
  const top = open.at(-1)?.element;
  for (const element of document.body.children) {
    // What is read out (`announce`) has to be heard over any window.
    if (!(element instanceof HTMLElement) || element.ariaLive) continue;
    const covered = top !== undefined && element !== top;
    element.inert = covered;
    element.ariaHidden = covered ? 'true' : null;
  }
}

const Level = createContext(1);

export function ModalWindow({ children, onShow, onRequestClose, ...way }: ModalWindowProps) {
  useCoveringWindow(way);
  const level = useContext(Level);
  const element = useRef<HTMLDivElement>(null);
  const latest = useLatest(() => ({ onShow, onRequestClose }));

  useLayoutEffect(() => {
    const window: OpenWindow = {
      element: element.current as HTMLElement,
      level,
      before: document.activeElement,
    };
    // When two windows open together, React runs this for the upper one (`above`) first, so that one has the focus
    // already. It will give the focus back to this window, and this window to the element that had it at first.
    const above = open.find((other) => other.level > level && other.element.contains(window.before));
    if (above) [window.before, above.before] = [above.before, window.element];
    open.push(window);
    open.sort((a, b) => a.level - b.level);
    shutOffTheRest();
    // What the window covers must not have the focus, so the window takes it, unless a field inside has it already.
    // It does so after `shutOffTheRest`: the browser then works out the styles of the page only once.
    if (!window.element.contains(document.activeElement)) focusOn(window.element);
    return () => {
      open.splice(open.indexOf(window), 1);
      shutOffTheRest();
      focusOn(window.before);
      giveFocusBack(window.before, () => open.at(-1)?.element);
    };
  }, [level]);

  useEffect(() => {
    latest().onShow();
    return watchBackKey(() => {
      latest().onRequestClose();
      return true;
    });
  }, [latest]);

  const place = { position: 'fixed', inset: 0, display: 'flex', outline: 'none', zIndex: level } as const;
  return createPortal(
    <div ref={element} tabIndex={-1} style={place}>
      <Level value={level + 1}>{children}</Level>
    </div>,
    document.body,
  );
}
