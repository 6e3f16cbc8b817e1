import { useContext, useEffect, useState } from 'react';
import { View } from 'react-native';
import type { OutboxItem } from '@/cloud/outbox/outboxItems';
import { Icon } from '@/ui/icons/Icon';
import { Txt } from '@/ui/kit/Txt';
import { refusalReason } from '@/ui/sync/refusal';
import { SyncContext, sentOnceConnected } from '@/ui/sync/syncContext';
import { C } from '@/ui/tokens';

/** Most messages arrive sooner, and need no mark that only comes and goes. */
const USUAL = 3000;

/** What keeps a message from arriving. */
export function DeliveryMark({ item }: { item: OutboxItem }) {
  const { phase, recovering } = useContext(SyncContext).status;
  const offline = phase === 'offline' || Boolean(recovering);
  const [late, setLate] = useState(false);
  useEffect(() => {
    const timer = setTimeout(() => setLate(true), USUAL);
    return () => clearTimeout(timer);
  }, []);

  if (item.error) {
    return (
      <>
        <View
          accessible
          role="img"
          aria-label={`Не удалось отправить сообщение. ${refusalReason(item.error)}`}
        >
          <Icon name="alert-circle" size={10} color={C.orange} />
        </View>
        <Txt size={9} color={C.orange}>
          Не отправлено
        </Txt>
      </>
    );
  }
  return offline || late ? (
    <View accessible role="img" aria-label={offline ? sentOnceConnected : 'Отправляется'}>
      <Icon name="clock" size={10} color={C.muted} />
    </View>
  ) : null;
}
