import { type RefObject, useCallback, useEffect } from 'react';
import type { ScrollView } from 'react-native';
import { focusedField, watchFieldFocus } from '@/platform/focusedField';
import { formScrollDelta } from './formScroll';

/**
 * Keeps the focused field of a form between the header that floats over its top and the band that covers its
 * bottom. Call the result whenever the layout of the form has changed.
 */
export function useFormKeyboardFocus(
  scrollView: RefObject<ScrollView | null>,
  top: number,
  bottom: number,
  enabled = true,
): () => void {
  const reveal = useCallback(() => {
    const field = enabled && scrollView.current ? focusedField(scrollView.current) : null;
    if (!field) return;
    const area = [field.areaTop + top, field.areaBottom - bottom] as const;
    const distance = formScrollDelta(...area, field.top, field.height);
    if (distance !== 0) field.scrollBy(distance);
  }, [scrollView, top, bottom, enabled]);

  useEffect(() => {
    if (enabled && scrollView.current) return watchFieldFocus(scrollView.current, reveal);
  }, [scrollView, enabled, reveal]);

  return reveal;
}
