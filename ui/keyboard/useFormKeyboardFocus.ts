import { type RefObject, useCallback, useEffect } from 'react';
import type { ScrollView } from 'react-native';
import { focusedField, watchFieldFocus } from '@/platform/input/focusedField';
import { formScrollDelta } from './formScroll';

/**
 * Keeps the focused field of a form between the header that floats over its top and the band that covers its bottom.
 * Call the result whenever the layout of the form has changed.
 *
 * @param fade the height above the band in which the form fades out
 */
export function useFormKeyboardFocus(
  scrollView: RefObject<ScrollView | null>,
  top: number,
  bottom: number,
  fade = 0,
  enabled = true,
): () => void {
  const reveal = useCallback(() => {
    const field = enabled && scrollView.current ? focusedField(scrollView.current) : null;
    if (!field) return;
    const [areaTop, areaBottom] = [field.areaTop + top, field.areaBottom - bottom];
    const clear = Math.min(fade, Math.max(0, areaBottom - areaTop - field.height));
    const distance = formScrollDelta(areaTop, areaBottom - clear, field.top, field.height);
    if (distance !== 0) field.scrollBy(distance);
  }, [scrollView, top, bottom, fade, enabled]);

  useEffect(() => {
    if (enabled && scrollView.current) return watchFieldFocus(scrollView.current, reveal);
  }, [scrollView, enabled, reveal]);

  return reveal;
}
