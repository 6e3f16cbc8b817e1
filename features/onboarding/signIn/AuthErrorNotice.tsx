import { View } from 'react-native';
import { AppNotice } from '@/ui/noticeHost/AppNotice';

/** What went wrong, with some space below it. Without a message it takes no room. */
export function AuthErrorNotice({ message }: { message?: string | null }) {
  if (!message) return null;
  return (
    <View testID="auth-error-notice" style={{ marginBottom: 12 }}>
      <AppNotice kind="error" text={message} />
    </View>
  );
}
