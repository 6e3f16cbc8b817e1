import type { KeyboardEvent, MouseEvent } from 'react';
import type { TextInputProps, TextStyle, ViewProps } from 'react-native';

export const messageField = {
  style: { fieldSizing: 'content', scrollbarWidth: 'none' } as TextStyle,
  props: (send: () => void) =>
    ({
      rows: 1,
      onKeyPress(event: KeyboardEvent) {
        // With a keyboard on the screen, Enter has to make a new line, since there is no Shift+Enter.
        if (event.key !== 'Enter' || event.shiftKey || matchMedia('(pointer: coarse)').matches) return;
        if (event.nativeEvent.isComposing) return;
        event.preventDefault();
        send();
      },
    }) as unknown as TextInputProps,
  rowProps: {
    // A press on one of the row's buttons would take the focus from the field.
    onMouseDown: (event: MouseEvent) => event.target instanceof HTMLTextAreaElement || event.preventDefault(),
  } as ViewProps,
};

export const contextMenuProps = (open: () => void) =>
  ({
    onContextMenu(event: MouseEvent) {
      event.preventDefault();
      // A long touch comes here too, but holding a message opens the menu already.
      if ((event.nativeEvent as PointerEvent).pointerType !== 'touch') open();
    },
    // Not every keyboard has a key for the menu, so Enter opens it too, unless the focus is on a link or button inside.
    onKeyDownCapture(event: KeyboardEvent<HTMLElement>) {
      const { key, repeat, target } = event;
      if (key !== 'Enter' || repeat || !(target instanceof HTMLElement)) return;
      if (!target.matches('[role], a, button, input, textarea')) open();
    },
  }) as ViewProps;

export const mouseUpProps = (end: (mouse: { pageX: number; pageY: number }) => void) =>
  ({ onMouseUp: (event: MouseEvent) => end(event.nativeEvent) }) as ViewProps;
