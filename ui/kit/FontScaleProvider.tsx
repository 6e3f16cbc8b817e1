import { createContext, type ReactNode, useContext } from 'react';
import { useWindowDimensions } from 'react-native';

const FontScale = createContext(1);

export function FontScaleProvider({ children }: { children: ReactNode }) {
  return <FontScale value={useWindowDimensions().fontScale}>{children}</FontScale>;
}

/**
 * The `key` of whatever is as large as its letters. When only the system's font size has changed, React Native draws the
 * letters anew and keeps the room that they had, so they would be cut off.
 */
export const useFontScaleKey = (): number => useContext(FontScale);
