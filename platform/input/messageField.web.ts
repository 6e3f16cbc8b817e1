import type { KeyboardEvent, MouseEvent } from 'react';
import type { TextInputProps, TextStyle, ViewProps } from 'react-native';

export const messageField = {
  style: { fieldSizing: 'content', scrollbarWidth: 'none' } as TextStyle,
  props: (send: () => void) =>
    ({
      rows: 1,
      onKeyPress(event: KeyboardEvent) {
        // A keyboard on the screen has no other way to a new line.
        if (event.key !== 'Enter' || event.shiftKey || matchMedia('(pointer: coarse)').matches) return;
        if (event.nativeEvent.isComposing) return;
        event.preventDefault();
        send();
      },
    }) as unknown as TextInputProps,
  rowProps: {
    // A pressed button would take the focus.
    onMouseDown: (event: MouseEvent) => event.target instanceof HTMLTextAreaElement || event.preventDefault(),
  } as ViewProps,
};

export const contextMenuProps = (open: () => void) =>
  ({
    onContextMenu(event: MouseEvent) {
      event.preventDefault();
      // A finger that asks for it is holding the message, which opens the menu as well.
      if ((event.nativeEvent as PointerEvent).pointerType !== 'touch') open();
    },
    // Not every keyboard has a key for the menu, and Enter does nothing else on a message that leads nowhere.
    onKeyDownCapture(event: KeyboardEvent<HTMLElement>) {
      const { key, repeat, target } = event;
      if (key !== 'Enter' || repeat || !(target instanceof HTMLElement)) return;
      if (!target.matches('[role], a, button, input, textarea')) open();
    },
  }) as ViewProps;
