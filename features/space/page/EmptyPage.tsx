import { StyleSheet } from 'react-native';
import { Button } from '@/ui/kit/Button';
import { Card } from '@/ui/kit/Card';
import { Txt } from '@/ui/kit/Txt';
import { C, GROWTH } from '@/ui/tokens';

type Props = { title: string; line: string; action: string; onPress: () => void };

/** Shown in place of an empty list of moments, notes or wishes, with a button to add one. */
export function EmptyPage({ title, line, action, onPress }: Props) {
  return (
    <Card style={styles.card}>
      <Txt
        role="heading"
        size={24}
        weight="serif"
        maxFontSizeMultiplier={GROWTH.heading}
        style={styles.title}
      >
        {title}
      </Txt>
      <Txt size={15} color={C.muted}>
        {line}
      </Txt>
      <Button title={action} onPress={onPress} style={styles.button} />
    </Card>
  );
}

const styles = StyleSheet.create({
  card: { gap: 8, padding: 22 },
  title: { lineHeight: 31 },
  button: { marginTop: 12, maxWidth: 360 },
});
