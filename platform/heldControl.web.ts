import type { MouseEvent } from 'react';

export const heldControl = {
  // A sliding finger scrolls nothing, and a dragged mouse selects nothing.
  style: { touchAction: 'none', userSelect: 'none', cursor: 'pointer' },
  props: (activate: () => void) => ({
    // A click that no pointer has made comes from a key or a screen reader.
    onClick: (event: MouseEvent) => event.detail === 0 && activate(),
    // A long touch would open it.
    onContextMenu: (event: MouseEvent) => event.preventDefault(),
  }),
};
