import { type ReactNode, useCallback, useRef, useState } from 'react';
import { ScrollView, type ScrollViewProps } from 'react-native';
import { FormScrollLock } from '@/ui/keyboard/formScrollLock';
import { useFormKeyboardFocus } from '@/ui/keyboard/useFormKeyboardFocus';
import { useWebScrollKeyboard } from './useWebScrollKeyboard';

type Props = {
  children?: ReactNode;
  /** What lies over the content at its ends. */
  covered: { top: number; bottom: number };
  contentContainerStyle: ScrollViewProps['contentContainerStyle'];
  testID?: string;
};

/** The content of a page. It keeps the field in view in which somebody writes. */
export function FrameScroll({ children, covered, contentContainerStyle, testID }: Props) {
  const scrollView = useRef<ScrollView>(null);
  const reveal = useFormKeyboardFocus(scrollView, covered.top, covered.bottom);
  const dismissMode = useWebScrollKeyboard();
  const [locked, setLocked] = useState(false);
  const lock = useCallback((value: boolean) => {
    // Also set directly: the finger may move before React has applied the state. A browser's view lacks this method.
    scrollView.current?.setNativeProps?.({ scrollEnabled: !value });
    setLocked(value);
  }, []);
  return (
    <ScrollView
      ref={scrollView}
      testID={testID}
      scrollEnabled={!locked}
      keyboardShouldPersistTaps="handled"
      keyboardDismissMode={dismissMode}
      showsVerticalScrollIndicator={false}
      scrollEventThrottle={100}
      onLayout={reveal}
      onContentSizeChange={reveal}
      contentContainerStyle={contentContainerStyle}
    >
      <FormScrollLock value={lock}>{children}</FormScrollLock>
    </ScrollView>
  );
}
