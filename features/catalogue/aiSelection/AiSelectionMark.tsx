import { StyleSheet, View } from 'react-native';
import Svg, { Circle, Path } from 'react-native-svg';

export const AI_ACCENT = '#E3C3E8';

const sparkle =
  'M21 8.2Q22 6 23 8.2Q26 18 35.8 21Q38 22 35.8 23Q26 26 23 35.8Q22 38 21 35.8Q18 26 8.2 23Q6 22 8.2 21Q18 18 21 8.2Z';

/** The sparkle icon that stands for cards made by AI. */
export function AiSelectionMark({ large = false }: { large?: boolean }) {
  const size = large ? 60 : 44;
  return (
    <View aria-hidden style={[styles.box, { width: size + 4, height: size + 4 }]}>
      <Svg
        width={size}
        height={size}
        viewBox="0 0 44 44"
        fill="none"
        stroke={AI_ACCENT}
        strokeWidth={1.55}
        strokeLinecap="round"
        strokeLinejoin="round"
      >
        <Path d={sparkle} />
        <Path d="M35.5 3.5v6M32.5 6.5h6" />
        <Circle cx={8.5} cy={36.5} r={2.5} />
      </Svg>
    </View>
  );
}

const styles = StyleSheet.create({
  box: { alignItems: 'center', justifyContent: 'center', pointerEvents: 'none' },
});
