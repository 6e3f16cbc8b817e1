/*
 * Draws an icon on a 32-unit grid that is scaled to `size`, so at the default of 24 each unit
 * takes 0.75 points. The wrapping view carries the label that a screen reader speaks.
 */
import { View } from 'react-native';
import Svg, { Path } from 'react-native-svg';
import { C } from '@/ui/tokens';

const rose = '#D9A6AD';

/** A heart with a check mark in it. */
export function WishFulfilledIcon({ size = 24 }: { size?: number }) {
  return (
    <View accessible role="img" aria-label="Сбылось" style={{ width: size, height: size }}>
      <Svg width={size} height={size} viewBox="0 0 32 32" strokeLinecap="round" strokeLinejoin="round">
        <Path
          d="M16 28L4.6 17A7.3 7.3 0 0 1 16 7.7A7.3 7.3 0 0 1 27.4 17Z"
          stroke={rose}
          strokeWidth={1.8}
          fill={rose}
          fillOpacity={0.18}
        />
        <Path d="M10.5 15.8L14.3 19.6L21.7 12.2" stroke={C.ink} strokeWidth={2} fill="none" />
      </Svg>
    </View>
  );
}
