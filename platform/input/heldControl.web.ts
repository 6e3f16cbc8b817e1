import type { MouseEvent, TouchEvent } from 'react';
import type { ViewProps, ViewStyle } from 'react-native';

export const heldControl = {
  // A sliding finger scrolls nothing, and a dragged mouse selects nothing.
  style: { touchAction: 'none', userSelect: 'none', cursor: 'pointer' } as ViewStyle,
  props: (activate: () => void) =>
    ({
      // Lets Tab reach the control. A `Pressable` would do so by itself, but this is a plain view.
      tabIndex: 0,
      // A click that no pointer has made comes from a key or a screen reader.
      onClick: (event: MouseEvent) => event.detail === 0 && activate(),
      // After a tap the browser would send a click, to whatever has taken the control's place by then.
      onTouchEnd: (event: TouchEvent) => event.cancelable && event.preventDefault(),
      // A long touch would open the browser's menu.
      onContextMenu: (event: MouseEvent) => event.preventDefault(),
    }) as unknown as ViewProps,
};
