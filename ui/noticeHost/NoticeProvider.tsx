import type { ReactNode } from 'react';
import { StyleSheet } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { KeyboardLift } from '@/ui/keyboard/KeyboardLift';
import { NoticeContext } from '@/ui/notices/noticeContext';
import { useNoticeControl } from '@/ui/notices/useNoticeControl';
import { NoticeHost } from './NoticeHost';

/** Keeps the notices of the application. They show above the navigation bar, or on a sheet that is open over it. */
export function NoticeProvider({ children }: { children: ReactNode }) {
  const { bottom } = useSafeAreaInsets();
  return (
    <NoticeContext value={useNoticeControl()}>
      {children}
      <KeyboardLift pointerEvents="box-none" style={styles.layer}>
        <NoticeHost bottom={Math.max(bottom, 16) + 70} />
      </KeyboardLift>
    </NoticeContext>
  );
}

const styles = StyleSheet.create({
  layer: { position: 'absolute', left: 0, right: 0, bottom: 0, zIndex: 1000 },
});
