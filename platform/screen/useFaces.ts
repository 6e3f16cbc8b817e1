import { useFonts } from 'expo-font';

export type FacesState = {
  /** Whether texts can be drawn now. On a phone, a text drawn before its font has loaded never changes to that font. */
  drawable: boolean;
  /** The fonts may still come in a moment, so it is worth covering the screen until then. */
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
