import { StyleSheet } from 'react-native';
import { Icon } from '@/ui/icons/Icon';
import { C } from '@/ui/tokens';
import { Row } from './Row';
import { Txt } from './Txt';

type Props = {
  /** How long the activity takes, in words such as «20 минут». */
  minutes: string;
  reward?: number;
  format?: string;
};

export function ActivityMeta({ minutes, reward = 0, format }: Props) {
  return (
    <Row style={styles.row}>
      <Txt size={11} color={C.muted}>
        {minutes}
      </Txt>
      {format && (
        <Txt size={11} color={C.muted}>
          · {format}
        </Txt>
      )}
      {reward > 0 && (
        <Row style={styles.reward}>
          <Txt size={11} color={C.gold}>
            +{reward}
          </Txt>
          <Icon name="heart" size={12} color={C.gold} />
        </Row>
      )}
    </Row>
  );
}

const styles = StyleSheet.create({
  row: { flexWrap: 'wrap', gap: 7 },
  reward: { gap: 3 },
});
