import { StyleSheet } from 'react-native';
import { isOffline } from '@/cloud/outbox/outboxItems';
import { Txt } from '@/ui/kit/Txt';
import { useSync } from '@/ui/sync/syncContext';
import { C } from '@/ui/tokens';

/** While there is no connection, tells the person why nothing comes from the partner's phone. */
export function LostConnection({ leading }: { leading?: boolean }) {
  const offline = useSync(({ status }) => isOffline(status));
  return offline ? (
    <Txt size={13} color={C.muted} aria-live="polite" style={!leading && styles.centred}>
      Нет связи. Игра продолжится, когда она появится.
    </Txt>
  ) : null;
}

const styles = StyleSheet.create({
  centred: { textAlign: 'center' },
});
