import type { ScrollView } from 'react-native';

export type FieldPlace = {
  /** The visible part of the scroll view, and the field, from the top of the window. */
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

/** Calls the listener whenever a field inside gets the focus, until the returned function is called. */
export function watchFieldFocus(_scrollView: ScrollView, _listener: () => void): () => void {
  return () => {};
}
