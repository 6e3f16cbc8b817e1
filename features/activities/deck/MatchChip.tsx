import { type StyleProp, StyleSheet, type TextStyle, View } from 'react-native';
import { Icon } from '@/ui/icons/Icon';
import { Txt } from '@/ui/kit/Txt';

export const matchStatus = (matched: boolean) => (matched ? 'Ответы совпали' : 'Ответы не совпали');

/** The chip's colours, by whether the answers matched, and then by whether the card under it is light or dark. */
export const matchLooks = {
  same: { light: { ink: '#35492B', fill: '#E9F0D6B3' }, dark: { ink: '#DCE2C6', fill: '#6E77552E' } },
  different: { light: { ink: '#762D3D', fill: '#FFE6E4B3' }, dark: { ink: '#FFC0C5', fill: '#5C20293D' } },
} as const;

type Props = {
  matched: boolean;
  /** Whether the card under the chip has a light colour. */
  light: boolean;
  textStyle?: StyleProp<TextStyle>;
};

/** Says on a card whether both have answered the same. */
export function MatchChip({ matched, light, textStyle }: Props) {
  const { ink, fill } = matchLooks[matched ? 'same' : 'different'][light ? 'light' : 'dark'];
  const status = matchStatus(matched);
  return (
    <View accessible aria-label={status} style={[styles.chip, { backgroundColor: fill }]}>
      {matched && <Icon name="check-circle" size={14} color={ink} />}
      <Txt size={12} color={ink} style={[styles.status, textStyle]}>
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
    // The card estimates the height of its text, with one small line for this chip. If the chip and the space below it
    // were higher than that line, the end of a short question would be cut off.
    paddingVertical: 2,
    marginBottom: -4,
    borderRadius: 11,
  },
  status: { lineHeight: 18 },
});
