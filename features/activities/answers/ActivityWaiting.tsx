import { StyleSheet, View } from 'react-native';
import { PORTAL } from '@/features/activities/deck/ActivityPortalFace';
import { ActivityActions } from '@/ui/activity/ActivityActions';
import { usePartnerUpdates } from '@/ui/activity/activityWatches';
import { Button } from '@/ui/kit/Button';
import { Txt } from '@/ui/kit/Txt';

export const WAITING = 'Ждём ответ партнёра';

type Props = {
  message?: string | null;
  active?: boolean;
  /** For the task of the day: adds buttons that lead back and to the dialogue. */
  daily?: boolean;
  onClose: () => void;
  onChat?: () => void;
};

/** What the band under a card shows while this person waits for the partner's answer. */
export function ActivityWaiting({ message, active = true, daily = false, onClose, onChat }: Props) {
  usePartnerUpdates(active);
  return (
    <ActivityActions fullWidth>
      <View style={styles.column}>
        <Txt aria-live="polite" color={PORTAL.muted} style={styles.message}>
          {message || WAITING}
        </Txt>
        {daily && (
          <View style={styles.row}>
            <Button title="Назад" variant="secondary" onPress={onClose} style={styles.half} />
            <Button title="Открыть чат" disabled={!onChat} onPress={() => onChat?.()} style={styles.half} />
          </View>
        )}
      </View>
    </ActivityActions>
  );
}

const styles = StyleSheet.create({
  column: { gap: 14, minHeight: 48, justifyContent: 'center' },
  message: { textAlign: 'center' },
  row: { flexDirection: 'row', gap: 10 },
  half: { flex: 1, paddingHorizontal: 12 },
});
