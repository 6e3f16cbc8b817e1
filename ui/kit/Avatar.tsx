import { StyleSheet, View } from 'react-native';
import { glassEdge } from '@/ui/glass/glassTones';
import { C } from '@/ui/tokens';
import { Txt } from './Txt';

type Props = { name?: string; size?: number; color?: string };

/** The first letter of a name, for those who have no photo. */
export function Avatar({ name = 'А', size = 38, color = C.orangeLight }: Props) {
  const [initial] = name;
  const circle = { width: size, height: size, borderRadius: size / 2, backgroundColor: color };
  return (
    <View style={[styles.circle, circle]}>
      <Txt weight="serif" size={0.37 * size} allowFontScaling={false}>
        {initial}
      </Txt>
    </View>
  );
}

const styles = StyleSheet.create({
  circle: { ...glassEdge, alignItems: 'center', justifyContent: 'center' },
});
