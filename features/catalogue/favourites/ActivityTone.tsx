/*
 * Draws a small badge for the tone of an activity, or nothing for a classic one without humour.
 * The tier and the humour flag are turned into a spoken label and an emoji, and where there is no
 * emoji a drawn chili takes its place.
 */
import { StyleSheet, Text, View } from 'react-native';
import Svg, { Path } from 'react-native-svg';
import { C } from '@/ui/tokens';

/** The badge of an activity that is spicy, extreme or humorous. Ordinary activities have none. */
export function ActivityTone({ tier = 'classic', humor = false }: { tier?: string; humor?: boolean }) {
  if (tier === 'classic' && !humor) return null;
  // The tier is judged before humour, so a spicy activity that is also humorous shows the chili.
  // The spicy pair has no second entry, which leaves the emoji undefined and selects the drawing.
  const [label, emoji] =
    tier === 'spicy'
      ? ['Пикантный · 18+']
      : tier === 'extreme'
        ? ['Экстремальный · 18+', '😈']
        : ['С юмором', '😂'];
  return (
    <View accessible role="img" aria-label={label} style={styles.badge}>
      {emoji ? (
        <Text allowFontScaling={false} style={styles.emoji}>
          {emoji}
        </Text>
      ) : (
        <Chili />
      )}
    </View>
  );
}

function Chili() {
  return (
    <Svg width={30} height={32} viewBox="0 0 30 32" fill="none" strokeLinecap="round">
      <Path
        d="M16 10C15.5 18 11 23.5 3.5 26.5C2 27.2 2.4 29 4 29C17 29.5 26.5 22 25.5 11C24 7.5 18 7 16 10Z"
        fill="#F04C40"
      />
      <Path d="M15 11C15 5 26 5 26.5 12L23 10.6L20.6 12.4L18.5 10.2Z" fill="#9CA36A" />
      <Path d="M21 7C21 4.5 22 3 24.5 2.5" stroke="#9CA36A" strokeWidth={2} />
      <Path d="M18.5 15C17.7 18.5 15.8 21.3 13 23.4" stroke="#FF8E75" strokeWidth={1.6} />
    </Svg>
  );
}

/**
 * The emoji's line is as high as the badge, and its font scaling is off, so large system text
 * can't push it out of the fixed box.
 */
const styles = StyleSheet.create({
  badge: { width: 32, height: 34, alignItems: 'center', justifyContent: 'center' },
  emoji: { fontSize: 27, lineHeight: 34, color: C.ink },
});
