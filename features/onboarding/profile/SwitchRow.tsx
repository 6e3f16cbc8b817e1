import { StyleSheet, View } from 'react-native';
import { GlassSwitch } from '@/ui/kit/GlassSwitch';
import { Row } from '@/ui/kit/Row';
import { Txt } from '@/ui/kit/Txt';
import { C } from '@/ui/tokens';

type Props = {
  title: string;
  detail?: string;
  /** Of the switch, where the title alone doesn't say enough. */
  label?: string;
  value: boolean;
  disabled?: boolean;
  onChange: (value: boolean) => void;
  /** Another row stands above it. */
  ruled?: boolean;
};

/** One setting on a card. */
export function SwitchRow({ title, detail, label = title, value, disabled, onChange, ruled }: Props) {
  return (
    <Row style={[styles.row, ruled && styles.ruled]}>
      <View style={styles.texts}>
        <Txt size={15} weight="medium" color={disabled ? C.muted : C.ink}>
          {title}
        </Txt>
        {detail && (
          <Txt size={12} color={C.muted}>
            {detail}
          </Txt>
        )}
      </View>
      <GlassSwitch aria-label={label} value={value} disabled={disabled} onValueChange={onChange} />
    </Row>
  );
}

const styles = StyleSheet.create({
  row: { gap: 14, marginHorizontal: 16, paddingVertical: 8 },
  ruled: { borderTopWidth: StyleSheet.hairlineWidth, borderTopColor: C.line },
  texts: { flex: 1, paddingVertical: 4 },
});
