/*
 * Shows a sheet with a menu of attachments, and a second page that finds the current place and
 * sends it. The logic lives in a panel object, created once per opening, and this component only
 * draws the panel's view and passes presses on to it. Results come back through the callbacks in
 * `around`, and closing plays the sheet's exit motion before the owner hears of it. While the
 * panel is busy, the menu's entries and the button that sends the place are disabled.
 */
import { useEffect, useState, useSyncExternalStore } from 'react';
import { StyleSheet, View } from 'react-native';
import { keepChatFile } from '@/cloud/media/deviceMedia';
import { keepPhoto } from '@/media/photos/keepPhoto';
import { usePhotoPicker } from '@/media/photos/usePhotoPicker';
import { pickDocument } from '@/platform/files/documentPicker';
import { allowPlace, currentPlace } from '@/platform/running/place';
import { useLatest } from '@/platform/running/useLatest';
import { useApp } from '@/store/storeContext';
import { Icon, type IconName } from '@/ui/icons/Icon';
import { Button } from '@/ui/kit/Button';
import { Row } from '@/ui/kit/Row';
import { Txt } from '@/ui/kit/Txt';
import { SheetActionAlignmentContext } from '@/ui/menuContexts';
import { useModalMotion } from '@/ui/motion/useModalMotion';
import { Sheet } from '@/ui/sheet/Sheet';
import { C } from '@/ui/tokens';
import { type AttachmentExtras, type AttachmentServices, createAttachmentPanel } from './attachmentPanel';

/**
 * These don't depend on a component. The two left out come from the `usePhotoPicker` hook, so they
 * are added during rendering.
 */
const services: Omit<AttachmentServices, 'allowCamera' | 'pickPhoto'> = {
  keepPhoto,
  pickDocument,
  keepChatFile,
  allowPlace,
  currentPlace,
};

type Props = {
  visible: boolean;
  onClose: () => void;
  onSend: (extras: AttachmentExtras) => void;
  // These three are called after `onClose`.
  onDraw: () => void;
  onNote: () => void;
  onWish: () => void;
};

/** All that can be sent besides words and voice. */
export function ChatAttachments(props: Props) {
  // The contents are mounted anew for each opening. So the sheet gets a new panel each time, and
  // hiding it runs the cleanup of the old one.
  return props.visible ? <OpenAttachments {...props} /> : null;
}

function OpenAttachments({ onClose, onSend, onDraw, onNote, onWish }: Props) {
  const { toast } = useApp();
  const motion = useModalMotion(true, true, false, 'sheet');
  // `after` runs once the exit motion is over and `onClose` has been called. This is how drawing,
  // a note or a wish can open when the sheet has already gone.
  const close = (after?: () => void) =>
    motion.exit(() => {
      onClose();
      after?.();
    });
  // The panel outlives the render in which it was made. It therefore gets a function to ask for
  // the callbacks, rather than the callbacks of its first render, which could be out of date by
  // the time a file or a place is ready.
  const around = useLatest(() => ({ onSend, toast, close }));
  const { allowCamera, pick: pickPhoto } = usePhotoPicker('dialogue');
  // The initializer runs only on mount, so later renders keep the same panel along with its page
  // and any work in progress.
  const [panel] = useState(() => createAttachmentPanel({ ...services, allowCamera, pickPhoto }, around));
  const { page, busy, location, locationError } = useSyncExternalStore(panel.view.subscribe, panel.view.get);
  // The effect does nothing on mount. It returns `abandon` as its cleanup, so the panel is told
  // when the sheet goes away, even in the middle of picking or locating.
  useEffect(() => panel.abandon, [panel]);

  const entry = (title: string, icon: IconName, onPress: () => void) => (
    <Button variant="secondary" title={title} icon={icon} disabled={busy} onPress={onPress} />
  );
  return (
    <Sheet
      visible
      hideHeader
      name="Что прикрепить"
      transition={motion}
      interactive={!motion.closing}
      onClose={onClose}
    >
      {page === 'menu' ? (
        <>
          {entry('Заметка', 'file-text', () => panel.leaveFor(onNote))}
          {entry('Желание', 'heart', () => panel.leaveFor(onWish))}
          {entry('Камера', 'camera', () => panel.pick('camera'))}
          {entry('Галерея', 'image', () => panel.pick('library'))}
          {entry('Рисунок', 'edit-3', () => panel.leaveFor(onDraw))}
          {entry('Локация', 'map-pin', panel.locate)}
          {entry('Файл', 'file', () => panel.pick('file'))}
        </>
      ) : (
        <>
          <Row style={styles.place}>
            <View style={styles.pin}>
              <Icon name="map-pin" size={22} color={C.orange} />
            </View>
            <View style={styles.words}>
              <Txt role="heading" size={17} weight="semi">
                Текущая геопозиция
              </Txt>
              <Txt aria-live="polite" color={C.muted}>
                {location
                  ? `${location.latitude.toFixed(5)}, ${location.longitude.toFixed(5)}`
                  : (locationError ?? 'Определяем геопозицию…')}
              </Txt>
            </View>
          </Row>
          <Button
            prominent
            title="Отправить геопозицию"
            icon="arrow-up"
            disabled={!location || busy}
            onPress={panel.sendLocation}
            style={styles.send}
          />
          <SheetActionAlignmentContext value="center">
            {locationError ? (
              <Button variant="secondary" title="Попробовать ещё раз" onPress={panel.locate} />
            ) : null}
            <Button variant="ghost" title="Назад" onPress={panel.back} />
          </SheetActionAlignmentContext>
        </>
      )}
    </Sheet>
  );
}

/**
 * `pin` is a circle, as its radius of 24 is half of its side of 48.
 */
const styles = StyleSheet.create({
  place: { gap: 14, paddingBottom: 20 },
  pin: {
    width: 48,
    height: 48,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 24,
    backgroundColor: C.orangeLight,
  },
  words: { flex: 1 },
  send: { marginBottom: 4 },
});
