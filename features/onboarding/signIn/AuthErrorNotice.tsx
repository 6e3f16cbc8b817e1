/*
 * Shows an error above the buttons, and takes no space, margin included, without a message.
 */
import { View } from 'react-native';
import { AppNotice } from '@/ui/noticeHost/AppNotice';

export function AuthErrorNotice({ message }: { message?: string | null }) {
  if (!message) return null;
  return (
    <View testID="auth-error-notice" style={{ marginBottom: 12 }}>
      <AppNotice kind="error" text={message} />
    </View>
  );
}
