import { useRef } from 'react';
import { StyleSheet, View } from 'react-native';
import { Button } from '@/ui/kit/Button';
import { Sheet } from '@/ui/sheet/Sheet';
import type { SheetCloseHandle } from '@/ui/sheet/useSheetClose';
import { ProblemLine } from './ProblemLine';

type Props = { busy: boolean; error: string; onSignOut: () => void; onClose: () => void };

export function SignOutSheet({ busy, error, onSignOut, onClose }: Props) {
  const sheet = useRef<SheetCloseHandle>(null);
  return (
    <Sheet
      visible
      title="Выйти из аккаунта?"
      closeHandle={sheet}
      beforeClose={(proceed) => busy || proceed()}
      onClose={onClose}
    >
      <View style={styles.answers}>
        <ProblemLine text={error} />
        <Button prominent title={busy ? 'Выходим…' : 'Выйти'} disabled={busy} onPress={onSignOut} />
        <Button
          prominent
          variant="secondary"
          title="Отмена"
          disabled={busy}
          onPress={() => sheet.current?.dismiss()}
        />
      </View>
    </Sheet>
  );
}

const styles = StyleSheet.create({ answers: { gap: 12 } });
