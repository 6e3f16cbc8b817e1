/*
 * Asks for confirmation before signing out. The sheet keeps no progress of its own: the parent
 * runs the sign-out and passes `busy` and `error` back in, and both buttons are disabled
 * meanwhile.
 */
import { useRef } from 'react';
import { StyleSheet, View } from 'react-native';
import { Button } from '@/ui/kit/Button';
import { Txt } from '@/ui/kit/Txt';
import { Sheet } from '@/ui/sheet/Sheet';
import type { SheetCloseHandle } from '@/ui/sheet/useSheetClose';
import { useSync } from '@/ui/sync/syncContext';
import { C } from '@/ui/tokens';
import { ProblemLine } from './ProblemLine';

/**
 * An empty `error` means that there is nothing to report, and its line is then left out.
 */
type Props = { busy: boolean; error: string; onSignOut: () => void; onClose: () => void };

export function SignOutSheet({ busy, error, onSignOut, onClose }: Props) {
  const sheet = useRef<SheetCloseHandle>(null);
  // Unsent changes stay on this phone. When the same person signs in here again, they are sent, but for what was refused.
  const unsent = useSync(({ items }) => items.length > 0);
  // `beforeClose` calls `proceed` only when `busy` is false. During a sign-out it returns without
  // calling it, which holds the sheet open until the outcome is known.
  return (
    <Sheet
      visible
      title="Выйти из аккаунта?"
      closeHandle={sheet}
      beforeClose={(proceed) => busy || proceed()}
      onClose={onClose}
    >
      <View style={styles.answers}>
        {unsent && (
          <Txt color={C.muted}>
            Ещё не всё отправлено. Остальное останется на этом устройстве, пока ты снова не войдёшь.
          </Txt>
        )}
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
