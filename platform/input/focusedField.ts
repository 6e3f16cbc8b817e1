import type { ScrollView } from 'react-native';

export type FieldPlace = {
  /**
   * The upper and the lower edge of the scroll view's visible part. They count from the top of the window, as the
   * field's `top` does.
   */
  areaTop: number;
  areaBottom: number;
  top: number;
  height: number;
  scrollBy: (distance: number) => void;
};

/** Where the text field with the focus lies. Null on a phone, which keeps it in view by itself. */
export function focusedField(_scrollView: ScrollView): FieldPlace | null {
  return null;
}

export function watchFieldFocus(_scrollView: ScrollView, _listener: () => void): () => void {
  return () => {};
}
