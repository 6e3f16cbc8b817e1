import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { ActivitySheet } from '@/features/activities/frame/ActivitySheet';
import { Button } from '@/ui/kit/Button';
import type { SheetProps } from '@/ui/sheet/Sheet';
import { GameWagerFields, type GameWagerFieldsProps } from './GameWagerFields';

type Props = GameWagerFieldsProps & {
  title: string;
  /** Gets the wager, or an empty text if the game is played without one. */
  onStart: (wager: string) => void;
  onClose: () => void;
  closeHandle?: SheetProps['closeHandle'];
  /** The game itself, if it is played inside this sheet. While it is there, the fields and buttons are gone. */
  overlay?: ReactNode;
  children?: ReactNode;
};

/** The step before a game, in which the partners agree on a wager or play without one. */
export function GameWagerSetup({
  title,
  onStart,
  onClose,
  closeHandle,
  overlay,
  children,
  ...fields
}: Props) {
  const wager = fields.value.trim();
  return (
    <ActivitySheet
      standard
      scene
      title={title}
      onClose={onClose}
      closeHandle={closeHandle}
      overlay={overlay && <View style={styles.overlay}>{overlay}</View>}
      hideHeader={Boolean(overlay)}
      footer={
        !overlay && (
          <View style={styles.buttons}>
            <Button title="Начать игру" disabled={!wager} onPress={() => onStart(wager)} />
            <Button title="Играть без желания" variant="ghost" onPress={() => onStart('')} />
          </View>
        )
      }
    >
      {!overlay && <GameWagerFields {...fields} />}
      {children}
    </ActivitySheet>
  );
}

const styles = StyleSheet.create({
  overlay: { ...StyleSheet.absoluteFill, zIndex: 100 },
  buttons: { gap: 8 },
});
