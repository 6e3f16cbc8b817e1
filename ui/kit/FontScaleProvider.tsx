import { createContext, type ReactNode, useContext } from 'react';
import { useWindowDimensions } from 'react-native';

const FontScale = createContext(1);

export function FontScaleProvider({ children }: { children: ReactNode }) {
  return <FontScale value={useWindowDimensions().fontScale}>{children}</FontScale>;
}

/**
 * A `key` for texts and text fields. When only the system's font size has changed, React Native draws larger letters in
 * a view that stays as it was, and they are cut off. With the new key the view is mounted anew.
 */
export const useFontScaleKey = (): number => useContext(FontScale);
