import { StyleSheet, View } from 'react-native';
import type { ChatMessage } from '@/domain/records/dialogue';
import { Icon } from '@/ui/icons/Icon';
import { Row } from '@/ui/kit/Row';
import { Txt } from '@/ui/kit/Txt';
import { C } from '@/ui/tokens';
import { DeliveryMark } from './DeliveryMark';
import { messageClock } from './messageDays';
import { useDelivery } from './useDelivery';

type Props = {
  message: ChatMessage;
  /** What has gone wrong apart from the delivery, such as that a recording can't be played. */
  error?: string;
};

/** The time of a message, after the marks for its delivery and for a pin. */
export function MessageStamp({ message, error }: Props) {
  const delivery = useDelivery(message.id);
  return (
    <Row style={styles.stamp}>
      {error ? (
        <View accessible role="img" aria-label={error}>
          <Icon name="alert-circle" size={10} color={C.ember} />
        </View>
      ) : (
        delivery && <DeliveryMark delivery={delivery} />
      )}
      {message.pinnedAt !== undefined && <Icon name="pin" size={10} color={C.sageDark} />}
      <Txt size={9} color={C.muted} style={styles.time}>
        {messageClock(message)}
      </Txt>
    </Row>
  );
}

const styles = StyleSheet.create({
  stamp: { flexShrink: 0, gap: 4 },
  time: { lineHeight: 12 },
});
