import { useWindowDimensions } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { pageGutter } from '@/ui/tokens';

/** The margins of a tab page. On a phone held sideways, they also keep clear of the camera and the system's buttons. */
export function usePageMargins() {
  const gutter = pageGutter(useWindowDimensions().width);
  const { left, right } = useSafeAreaInsets();
  return { paddingLeft: Math.max(gutter, left + 16), paddingRight: Math.max(gutter, right + 16) };
}
