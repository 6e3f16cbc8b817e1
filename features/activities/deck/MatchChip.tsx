import { type StyleProp, StyleSheet, type TextStyle, View } from 'react-native';
import { Icon } from '@/ui/icons/Icon';
import { Txt } from '@/ui/kit/Txt';

export const matchStatus = (matched: boolean) => (matched ? 'Ответы совпали' : 'Ответы не совпали');

const looks = {
  same: { onLight: '#35492B', onDark: '#DCE2C6', fill: '#6E77552E' },
  different: { onLight: '#762D3D', onDark: '#FFC0C5', fill: '#9B46503D' },
};

type Props = {
  matched: boolean /** Of the card under it. */;
  light: boolean;
  textStyle?: StyleProp<TextStyle>;
};

/** Says on a card whether both have answered the same. */
export function MatchChip({ matched, light, textStyle }: Props) {
  const { onLight, onDark, fill } = matched ? looks.same : looks.different;
  const color = light ? onLight : onDark;
  const status = matchStatus(matched);
  return (
    <View accessible aria-label={status} style={[styles.chip, { backgroundColor: fill }]}>
      {matched && <Icon name="check-circle" size={14} color={color} />}
      <Txt size={12} color={color} style={[styles.status, textStyle]}>
        {status}
      </Txt>
    </View>
  );
}

const styles = StyleSheet.create({
  chip: {
    alignSelf: 'flex-start',
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    paddingHorizontal: 10,
    paddingVertical: 4,
    borderRadius: 12,
  },
  status: { lineHeight: 18 },
});
