import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import type { Drawing } from '@/domain/base/common';
import { DrawingCanvas } from '@/media/drawing/DrawingCanvas';
import { useLatest } from '@/platform/useLatest';
import { Button } from '@/ui/kit/Button';
import { areaStyle, GlassInput } from '@/ui/kit/GlassInput';
import { Txt } from '@/ui/kit/Txt';
import { useModalMotion } from '@/ui/motion/useModalMotion';
import { Sheet } from '@/ui/sheet/Sheet';
import { C } from '@/ui/tokens';

type Props = { visible: boolean; onClose: () => void; onSend: (strokes: Drawing, caption: string) => void };

/** A drawing for the partner. Until it is sent, it is there again at the next opening. */
export function DrawingComposer({ visible, onClose, onSend }: Props) {
  const motion = useModalMotion(visible);
  const [strokes, setStrokes] = useState<Drawing>([]);
  const [caption, setCaption] = useState('');
  const [canvas, setCanvas] = useState(0);

  const send = useLatest(() => {
    onSend(strokes, caption.trim());
    setStrokes([]);
    setCaption('');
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
    >
      <View style={styles.content}>
        <DrawingCanvas key={canvas} initialPaths={strokes} onChange={setStrokes} />
        <GlassInput
          multiline
          aria-label="Подпись к рисунку"
          placeholder="Что вы вкладываете в этот шедевр?"
          maxLength={500}
          value={caption}
          onChangeText={setCaption}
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
  // On a wide screen the board would push all else out of sight.
  content: { alignSelf: 'center', width: '100%', maxWidth: 360 },
  caption: { minHeight: 64, marginTop: 16 },
  hint: { marginTop: 6, marginBottom: 16, paddingHorizontal: 16 },
});
