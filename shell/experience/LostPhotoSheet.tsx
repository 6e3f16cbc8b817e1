/*
 * Searches for a left photo after mounting and draws nothing unless one is found. `findLostPhoto`
 * gives the photo together with the place it was meant for, and `placePhoto` puts it there if the
 * person agrees.
 */
import { useEffect, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useApp } from '@/store/storeContext';
import { Button } from '@/ui/kit/Button';
import { Photo } from '@/ui/kit/Photo';
import { Txt } from '@/ui/kit/Txt';
import { SheetActionAlignmentContext } from '@/ui/menuContexts';
import { Sheet } from '@/ui/sheet/Sheet';
import type { SheetCloseHandle } from '@/ui/sheet/useSheetClose';
import { C } from '@/ui/tokens';
import { findLostPhoto, type LostPhoto, placePhoto, placeTexts } from './lostPhotos';

/** At the start: offers the photo that was being taken when the phone ended the application. */
export function LostPhotoSheet() {
  const app = useApp();
  const { deviceValues } = app;
  const [found, setFound] = useState<LostPhoto>();
  // Both buttons close the sheet through this handle. The first one passes `placePhoto` as a
  // callback to `dismiss`, and that callback uses the `found` of its own render, so it still has
  // the photo after the state is emptied.
  const sheet = useRef<SheetCloseHandle>(null);
  useEffect(() => {
    // If this fails, the person just takes the photo again.
    findLostPhoto(deviceValues).then(setFound, () => {});
  }, [deviceValues]);
  if (!found) return null;

  const { place, uri } = found;
  // `onClose` empties the state, and `onReturn` sets it again to the photo that this render still
  // holds.
  return (
    <Sheet
      visible
      title="Фото не потерялось"
      closeHandle={sheet}
      onClose={() => setFound(undefined)}
      onReturn={() => setFound(found)}
    >
      <Photo uri={uri} style={styles.photo} />
      <Txt size={15} color={C.muted}>
        Телефон закрыл Kerno, пока была открыта камера.
      </Txt>
      <SheetActionAlignmentContext value="center">
        <View style={styles.buttons}>
          <Button
            prominent
            title={placeTexts[place.kind].action}
            onPress={() => sheet.current?.dismiss(() => void placePhoto(found, app))}
          />
          <Button title="Не нужно" variant="ghost" onPress={() => sheet.current?.dismiss()} />
        </View>
      </SheetActionAlignmentContext>
    </Sheet>
  );
}

const styles = StyleSheet.create({
  photo: { height: 260, marginBottom: 16, borderRadius: 18 },
  buttons: { marginTop: 20, gap: 4 },
});
