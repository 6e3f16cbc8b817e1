import { type ReactNode, useCallback, useRef, useState } from 'react';
import type { ScrollView, ScrollViewProps } from 'react-native';
import Animated from 'react-native-reanimated';
import { FormScrollLock } from '@/ui/keyboard/formScrollLock';
import { useFormKeyboardFocus } from '@/ui/keyboard/useFormKeyboardFocus';
import { useRoomForControls } from '@/ui/keyboard/useRoomForControls';
import { useWebScrollKeyboard } from './useWebScrollKeyboard';

type Props = {
  children?: ReactNode;
  /** How much of the content the header and the footer cover. */
  covered: { top: number; bottom: number };
  contentContainerStyle: ScrollViewProps['contentContainerStyle'];
  testID?: string;
};

/** The scrolling content of a page. It keeps the field visible in which somebody is typing. */
export function FrameScroll({ children, covered, contentContainerStyle, testID }: Props) {
  const scrollView = useRef<ScrollView>(null);
  const reveal = useFormKeyboardFocus(scrollView, covered.top, covered.bottom);
  const aboveControls = useRoomForControls(covered.bottom);
  const dismissMode = useWebScrollKeyboard();
  const [locked, setLocked] = useState(false);
  const lock = useCallback((value: boolean) => {
    // Locks the view at once. With `setLocked` alone, the finger could scroll before React has drawn the view again. A
    // browser's view has no `setNativeProps`.
    scrollView.current?.setNativeProps?.({ scrollEnabled: !value });
    setLocked(value);
  }, []);
  return (
    <Animated.ScrollView
      ref={scrollView}
      testID={testID}
      scrollEnabled={!locked}
      keyboardShouldPersistTaps="handled"
      keyboardDismissMode={dismissMode}
      showsVerticalScrollIndicator={false}
      scrollEventThrottle={100}
      onLayout={reveal}
      onContentSizeChange={reveal}
      style={aboveControls}
      contentContainerStyle={contentContainerStyle}
    >
      <FormScrollLock value={lock}>{children}</FormScrollLock>
    </Animated.ScrollView>
  );
}
