/*
 * Puts the control that turns notifications on above a card with one switch for each category. The
 * switches read `state.reminders` and dispatch `REMINDER` with the category's id. They don't look
 * at `notificationsEnabled`, so categories can be chosen before notifications are turned on.
 */
import { StyleSheet, View } from 'react-native';
import { categoryEnabled, notificationCategories } from '@/domain/dialogue/notifications';
import { useHomeScreenInstallation } from '@/features/onboarding/homeScreen/useHomeScreenInstallation';
import { useApp } from '@/store/storeContext';
import { Card } from '@/ui/kit/Card';
import { SectionTitle } from '@/ui/kit/SectionTitle';
import { AndroidPushSettings } from './AndroidPushSettings';
import { SwitchRow } from './SwitchRow';
import { WebPushSettings } from './WebPushSettings';

export function ProfileNotifications() {
  const { state, dispatch } = useApp();
  // A browser on iOS may need the application on the home screen first, which `WebPushSettings` explains. All other
  // browsers get the same button as an Android phone.
  const { ios } = useHomeScreenInstallation();
  // Only the Android variant is told what the pair's state says about notifications, and the iOS
  // one takes no props. In the card the dividing line starts at index 1, so the first row has none
  // above it.
  return (
    <View>
      <SectionTitle title="Уведомления" />
      <View style={styles.controls}>
        {ios ? <WebPushSettings /> : <AndroidPushSettings enabled={state.notificationsEnabled} />}
        <Card>
          {notificationCategories.map(({ id, title, detail }, index) => (
            <SwitchRow
              key={id}
              title={title}
              detail={detail}
              value={categoryEnabled(state.reminders, id)}
              ruled={index > 0}
              onChange={(on) => dispatch({ type: 'REMINDER', id, on })}
            />
          ))}
        </Card>
      </View>
    </View>
  );
}

const styles = StyleSheet.create({ controls: { gap: 12 } });
