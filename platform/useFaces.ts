import { useFonts } from 'expo-font';

export type FacesState = {
  /** A text may be drawn by now. On a phone it would stay in the system's letters for good. */
  drawable: boolean;
  /** It is worth covering the screen a little longer. */
  coming: boolean;
};

/**
 * Loads font faces by the names that styles give them.
 *
 * @param _first those that a browser fetches before the others
 */
export function useFaces(
  faces: Readonly<Record<string, number | string>>,
  _first: readonly string[],
): FacesState {
  const [loaded, failed] = useFonts(faces);
  const drawable = loaded || failed !== null;
  return { drawable, coming: !drawable };
}
