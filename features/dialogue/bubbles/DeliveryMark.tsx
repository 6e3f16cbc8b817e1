/*
 * Turns a message's delivery state into a small icon: a refusal also gets visible words and a
 * spoken reason, while other states share one muted clock.
 */
import { View } from 'react-native';
import { Icon } from '@/ui/icons/Icon';
import { Txt } from '@/ui/kit/Txt';
import { refusalReason } from '@/ui/sync/refusal';
import { sentOnceConnected } from '@/ui/sync/syncContext';
import { C } from '@/ui/tokens';
import type { Delivery } from './useDelivery';

/** The mark that shows why a message hasn't reached the server yet. */
export function DeliveryMark({ delivery: { state, code } }: { delivery: Delivery }) {
  // MessageText keeps 50 blanks free for this branch and 9 for a lone icon, so longer words here
  // need a larger number there.
  if (state === 'refused') {
    return (
      <>
        <View accessible role="img" aria-label={`Не удалось отправить сообщение. ${refusalReason(code)}`}>
          <Icon name="alert-circle" size={10} color={C.ember} />
        </View>
        <Txt size={9} color={C.ember}>
          Не отправлено
        </Txt>
      </>
    );
  }
  // 'offline' and 'slow' look the same here; only the spoken label differs.
  return (
    <View accessible role="img" aria-label={state === 'offline' ? sentOnceConnected : 'Отправляется'}>
      <Icon name="clock" size={10} color={C.muted} />
    </View>
  );
}
