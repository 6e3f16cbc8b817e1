import { type ReactNode, useRef } from 'react';
import { StyleSheet, View } from 'react-native';
import { ActivitySheet } from '@/features/activities/frame/ActivitySheet';
import { Button } from '@/ui/kit/Button';
import type { SheetCloseHandle } from '@/ui/sheet/useSheetClose';

type Props = {
  title: string;
  /** The title of its one button, which closes it. */
  button: string;
  disabled?: boolean;
  onPress?: () => void;
  onClose: () => void;
  children: ReactNode;
};

/** A page that covers a game of wish cards, such as its rules. */
export function SidePage({ title, button, disabled, onPress, onClose, children }: Props) {
  const sheet = useRef<SheetCloseHandle>(null);
  const press = () => {
    onPress?.();
    sheet.current?.dismiss();
  };
  return (
    <ActivitySheet
      standard
      scene
      title={title}
      closeHandle={sheet}
      footer={<Button title={button} disabled={disabled} onPress={press} />}
      onClose={onClose}
    >
      <View style={styles.column}>{children}</View>
    </ActivitySheet>
  );
}

const styles = StyleSheet.create({
  column: { gap: 14 },
});
