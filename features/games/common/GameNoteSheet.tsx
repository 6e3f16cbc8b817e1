import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { ActivitySheet } from '@/features/activities/frame/ActivitySheet';
import { Txt } from '@/ui/kit/Txt';
import { C } from '@/ui/tokens';

type Props = {
  title: string;
  note: string;
  embedded?: boolean;
  onClose: () => void;
  /** What can be done about it. */
  children?: ReactNode;
};

/** Stands where a game can't be shown, and says why. */
export function GameNoteSheet({ note, children, ...sheet }: Props) {
  return (
    <ActivitySheet {...sheet} standard visible full>
      <View style={styles.column}>
        <Txt size={15} color={C.muted}>
          {note}
        </Txt>
        {children}
      </View>
    </ActivitySheet>
  );
}

const styles = StyleSheet.create({ column: { gap: 24 } });
