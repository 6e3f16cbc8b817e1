/*
 * Draws the icon of a need from line drawings kept here, or a named `Icon` for a need that has
 * none. The drawings have one colour and no fill, so `size` and `color` decide their look.
 */
import { View } from 'react-native';
import Svg, { Path } from 'react-native-svg';
import { Icon, iconName } from '@/ui/icons/Icon';

/** For each need, the lines of its icon, drawn in a square of 24 by 24. */
const glyphs = new Map(
  Object.entries({
    support: [
      'M13.5 10.5c-2.4-1.6-4-3.1-4-4.9a2.1 2.1 0 0 1 4-.9 2.1 2.1 0 0 1 4 .9c0 1.8-1.6 3.3-4 4.9Z',
      'M2.5 15.5l2.7-1.4a4 4 0 0 1 1.9-.5H12a1.7 1.7 0 0 1 0 3.4H9.5',
      'M13.6 16l5.5-2.3a1.6 1.6 0 0 1 1.6 2.8l-6.1 4a4 4 0 0 1-3 .6l-5.1-1-4 1.4',
    ],
    warmth: [
      'M6.8 14.4C4.2 12.3 2 10.1 2 7.4a3.8 3.8 0 0 1 7-2 3.8 3.8 0 0 1 7 1.8',
      'M15.5 21c-3.8-2.6-6.5-5-6.5-7.9a3.5 3.5 0 0 1 6.5-1.8 3.5 3.5 0 0 1 6.5 1.8c0 2.9-2.7 5.3-6.5 7.9Z',
    ],
    talk: [
      'M5.5 3h8a3 3 0 0 1 3 3v4a3 3 0 0 1-3 3H7l-4.5 3V6a3 3 0 0 1 3-3Z',
      'M19.5 8.7a3 3 0 0 1 2 2.8v10L17 18.5h-5.5a3 3 0 0 1-2.9-2.2',
    ],
    play: [
      'M12 2.5a9.5 9.5 0 1 0 0 19 9.5 9.5 0 0 0 0-19Z',
      'M7.5 7.8l2.2 1.4-2.2 1.4M16.5 7.8l-2.2 1.4 2.2 1.4',
      'M7.3 13.5c3 1.1 6.4 1.1 9.4 0M10 14.4v1.9a2 2 0 0 0 4 0v-1.9',
    ],
    novelty: [
      'M10 6c.8 4.8 3 7 7.8 7.8-4.8.8-7 3-7.8 7.8-.8-4.8-3-7-7.8-7.8C7 13 9.2 10.8 10 6Z',
      'M18.5 2.3c.4 2 1.2 2.8 3.2 3.2-2 .4-2.8 1.2-3.2 3.2-.4-2-1.2-2.8-3.2-3.2 2-.4 2.8-1.2 3.2-3.2Z',
    ],
    flirt: [
      'M12 21.5c-4.9-3.3-8.5-6.4-8.5-10.2A4.6 4.6 0 0 1 12 8.9a4.6 4.6 0 0 1 8.5 2.4c0 3.8-3.6 6.9-8.5 10.2Z',
      'M4.7 8.2C3.5 6.6 3.3 4.7 4 2.7c.8 1.9 2.2 3.2 4.2 4M19.3 8.2c1.2-1.6 1.4-3.5.7-5.5-.8 1.9-2.2 3.2-4.2 4',
    ],
    space: [
      'M2.5 20v-7.5a9.5 9.5 0 0 1 19 0V20',
      'M12 8.6a2.8 2.8 0 1 0 0 5.6 2.8 2.8 0 0 0 0-5.6Z',
      'M7 21a5.1 5.1 0 0 1 10 0',
    ],
  }),
);

type Props = {
  /**
   * Any string is accepted. One that `glyphs` lacks is no error, but leads to `fallback`.
   */
  need: string;
  /** The name of the `Icon` that shows for a need without lines in `glyphs`. */
  fallback: string;
  /**
   * The side of the icon. The stroke scales along with the square of 24: at a size of 18 the line
   * is 1.7 × 18 / 24, about 1.3 wide.
   */
  size: number;
  color: string;
};

export function MoodNeedIcon({ need, fallback, size, color }: Props) {
  // The strings can be joined without a separator because each begins with an absolute `M`, which
  // starts a new line wherever the last one ended. A glyph that began with a relative `m` would
  // shift with the string before it.
  const lines = glyphs.get(need);
  if (!lines) return <Icon name={iconName(fallback)} size={size} color={color} />;
  return (
    <View aria-hidden>
      <Svg width={size} height={size} viewBox="0 0 24 24">
        <Path
          d={lines.join('')}
          fill="none"
          stroke={color}
          strokeWidth={1.7}
          strokeLinecap="round"
          strokeLinejoin="round"
        />
      </Svg>
    </View>
  );
}
