import { StyleSheet } from 'react-native';
import { Icon } from '@/ui/icons/Icon';
import { MotionPressable } from '@/ui/motion/MotionPressable';
import { C } from '@/ui/tokens';
import { Row } from './Row';
import { Txt } from './Txt';

type Props = { title: string; action?: string; onPress?: () => void };

export function SectionTitle({ title, action, onPress }: Props) {
  return (
    <Row style={styles.row}>
      <Txt role="heading" size={20} weight="serif" style={styles.title}>
        {title}
      </Txt>
      {action && (
        <MotionPressable role="button" aria-label={action} onPress={onPress} style={styles.action}>
          <Txt weight="medium" color={C.sageDark} style={styles.actionText}>
            {action}
          </Txt>
          <Icon name="arrow-right" size={14} color={C.sageDark} />
        </MotionPressable>
      )}
    </Row>
  );
}

const styles = StyleSheet.create({
  // With large text, the action moves below the title.
  row: { flexWrap: 'wrap', justifyContent: 'space-between', gap: 10, marginTop: 19, marginBottom: 10 },
  title: { flexGrow: 1, flexShrink: 1, flexBasis: '50%' },
  action: { flexDirection: 'row', alignItems: 'center', gap: 5, minHeight: 44, paddingVertical: 8 },
  actionText: { flexShrink: 1 },
});
