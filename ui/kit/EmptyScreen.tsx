import { type ReactNode, useEffect } from 'react';
import { Image, StyleSheet, View } from 'react-native';
import { announce } from '@/platform/screen/announce';
import { mascotArt } from '@/ui/icons/mascotArt';
import { C } from '@/ui/tokens';
import { Txt } from './Txt';

type Props = {
  note?: string;
  children?: ReactNode;
};

/** Stands where a screen has nothing to show, and says why. */
export function EmptyScreen({ note, children }: Props) {
  // Screen readers say the note, since it may suddenly replace a page, such as that of an invitation which the partner
  // has just cancelled.
  useEffect(() => {
    if (note) announce(note);
  }, [note]);
  return (
    <View style={styles.column}>
      <Image aria-hidden source={mascotArt.flirt} resizeMode="contain" style={styles.mascot} />
      {note ? (
        <Txt size={15} color={C.muted} style={styles.note}>
          {note}
        </Txt>
      ) : null}
      {children}
    </View>
  );
}

const styles = StyleSheet.create({
  column: { gap: 10, paddingTop: 64 },
  mascot: { width: 180, height: 180, alignSelf: 'center' },
  note: { alignSelf: 'center', maxWidth: 280, textAlign: 'center' },
});
