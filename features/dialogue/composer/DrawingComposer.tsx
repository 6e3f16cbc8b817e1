import { useState } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import type { Drawing } from '@/domain/base/common';
import { fields, isText, listOf } from '@/domain/base/shapes';
import { readDeviceJson } from '@/host/device/deviceValues';
import { DrawingCanvas } from '@/media/drawing/DrawingCanvas';
import { lightDrawing } from '@/media/drawing/lightDrawing';
import { useLatest } from '@/platform/running/useLatest';
import { useApp, useDeviceValue } from '@/store/storeContext';
import { Button } from '@/ui/kit/Button';
import { areaStyle, GlassInput } from '@/ui/kit/GlassInput';
import { Txt } from '@/ui/kit/Txt';
import { useModalMotion } from '@/ui/motion/useModalMotion';
import { Sheet } from '@/ui/sheet/Sheet';
import { C } from '@/ui/tokens';

type Props = {
  visible: boolean;
  onClose: () => void;
  /** Opens the sheet again after it had to make way for another screen. */
  onReturn?: () => void;
  onSend: (strokes: Drawing, caption: string) => void;
};

const KEY = 'dialogue-drawing';
/** The height of all that stands around the canvas. On a low screen the canvas is smaller, so that all of it fits. */
const CONTROLS = 320;

type Draft = { strokes: Drawing; caption: string };

const isDraft = fields<Draft>({ strokes: listOf(isText), caption: isText });

/** Where the person draws something for the partner. An unsent drawing is still there at the next opening. */
export function DrawingComposer({ visible, onClose, onReturn, onSend }: Props) {
  const motion = useModalMotion(visible);
  const { deviceValues } = useApp();
  const stored = useDeviceValue(deviceValues, KEY);
  const kept = readDeviceJson(stored);
  const { strokes, caption } = isDraft(kept) ? kept : { strokes: [], caption: '' };
  const keep = (changes: Partial<Draft>) =>
    deviceValues.set(KEY, JSON.stringify({ strokes, caption, ...changes }));
  const [canvas, setCanvas] = useState(0);
  const { height } = useWindowDimensions();

  const send = useLatest(() => {
    onSend(lightDrawing(strokes), caption.trim());
    deviceValues.set(KEY, null);
    setCanvas(canvas + 1);
  });

  return (
    <Sheet
      full
      visible={visible}
      title="Рисунок для тебя"
      transition={motion}
      interactive={!motion.closing}
      onClose={onClose}
      // Without a stored draft the drawing has been sent, and the sheet stays closed.
      onReturn={() => deviceValues.get(KEY) && onReturn?.()}
    >
      <View style={[styles.content, { maxWidth: Math.max(220, Math.min(360, height - CONTROLS)) }]}>
        {/* Not before the stored drawing has been read from the device: an empty canvas would overwrite it. */}
        {stored !== undefined && (
          <DrawingCanvas key={canvas} initialPaths={strokes} onChange={(drawn) => keep({ strokes: drawn })} />
        )}
        <GlassInput
          multiline
          aria-label="Подпись к рисунку"
          placeholder="Что вы вкладываете в этот шедевр?"
          maxLength={500}
          value={caption}
          onChangeText={(text) => keep({ caption: text })}
          style={[areaStyle, styles.caption]}
        />
        <Txt size={12} color={C.muted} style={styles.hint}>
          Необязательно
        </Txt>
        <Button title="Отправить" disabled={strokes.length === 0} onPress={() => motion.exit(send)} />
      </View>
    </Sheet>
  );
}

const styles = StyleSheet.create({
  content: { alignSelf: 'center', width: '100%' },
  caption: { minHeight: 64, marginTop: 16 },
  hint: { marginTop: 6, marginBottom: 16, paddingHorizontal: 16 },
});
