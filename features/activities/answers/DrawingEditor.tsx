/*
 * Lets a person draw an answer and hand it over as a stored photo. As long as there are no strokes
 * and an answer already exists, its saved picture stands where the canvas would be; asking for a
 * new drawing, or any change on the canvas, keeps the canvas open from then on. Sending either
 * passes the existing answer on, or exports the canvas, stores the picture with `keepDrawing` and
 * passes on the result. Because that takes time, two refs tell the asynchronous steps whether a
 * sending already runs and whether the editor is still open.
 */
import { useEffect, useRef, useState } from 'react';
import { Image, StyleSheet, View } from 'react-native';
import type { Drawing } from '@/domain/base/common';
import { ActivitySheet } from '@/features/activities/frame/ActivitySheet';
import { DrawingCanvas, type DrawingExport } from '@/media/drawing/DrawingCanvas';
import { drawingStrokes } from '@/media/drawing/drawingFormat';
import { useLatest } from '@/platform/running/useLatest';
import { Button } from '@/ui/kit/Button';
import { Txt } from '@/ui/kit/Txt';
import { C } from '@/ui/tokens';
import { keepDrawing } from './keepDrawing';

type Props = {
  /** Read once, when the editor opens. */
  initialPaths: Drawing;
  onChange: (drawing: Drawing) => void;
  onClose: () => void;
  /** Gets the drawing as a photo answer. The editor doesn't close by itself then. */
  onSave: (answer: string) => void;
  existingAnswer?: string;
  imageUri?: string;
};

export function DrawingEditor({ initialPaths, onChange, onClose, onSave, existingAnswer, imageUri }: Props) {
  const [paths, setPaths] = useState(initialPaths);
  const [redrawing, setRedrawing] = useState(false);
  const [sending, setSending] = useState(false);
  const [failed, setFailed] = useState(false);
  const canvas = useRef<DrawingExport>(null);
  // A ref besides the `sending` state, because a second press can come before the render that
  // disables the button.
  const running = useRef(false);
  /** False from the moment when the editor begins to close. After that, nothing is sent any more. */
  const staying = useRef(true);
  useEffect(() => {
    // Set again here, because React's strict mode runs an effect, its cleanup and the effect once
    // more on the same component. The cleanup would otherwise leave this false, and nothing could
    // be sent.
    staying.current = true;
    return () => {
      staying.current = false;
    };
  }, []);
  const save = useLatest(onSave);

  // Strokes from an unfinished drawing win over the stored answer: if `initialPaths` isn't empty,
  // the canvas opens even when there is an `existingAnswer`.
  const saved = paths.length === 0 && !redrawing ? existingAnswer : undefined;
  const sendable = saved ? Boolean(imageUri) : drawingStrokes(paths).length > 0;

  const sendCanvas = async () => {
    const picture = await canvas.current?.exportPng();
    if (!picture || !staying.current) return;
    // Closing is checked before this step and after it. If the editor closes while the picture is
    // being stored, the storing still finishes, but its answer isn't passed on.
    const answer = await keepDrawing(picture);
    if (staying.current) save(answer);
  };
  const send = async () => {
    if (!staying.current || running.current || !sendable) return;
    // The stored answer goes out as it is, without a new export or a second copy of the file.
    if (saved) return save(saved);
    running.current = true;
    setSending(true);
    setFailed(false);
    // A failed export or a failed storing ends here, so the two resets below still run and the
    // button can be pressed again.
    await sendCanvas().catch(() => setFailed(true));
    running.current = false;
    setSending(false);
  };

  return (
    <ActivitySheet
      standard
      title="Рисунок"
      beforeClose={(proceed) => {
        // The cleanup of the effect runs only at unmounting. Setting this before `proceed` also
        // covers the time in which the sheet is still closing.
        staying.current = false;
        proceed();
      }}
      onClose={onClose}
      footer={
        <Button
          title={sending ? 'Отправляем…' : 'Отправить рисунок'}
          disabled={sending || !sendable}
          onPress={send}
        />
      }
    >
      <View style={styles.column}>
        {saved ? (
          <>
            <View style={styles.picture}>
              {imageUri ? (
                <Image
                  aria-label="Сохранённый рисунок"
                  source={{ uri: imageUri }}
                  resizeMode="contain"
                  style={StyleSheet.absoluteFill}
                />
              ) : (
                <Txt color={C.muted}>Открываем рисунок…</Txt>
              )}
            </View>
            <Button title="Нарисовать заново" variant="ghost" onPress={() => setRedrawing(true)} />
          </>
        ) : (
          <DrawingCanvas
            initialPaths={initialPaths}
            exportHandle={canvas}
            onChange={(drawing) => {
              // Otherwise the saved picture would take the place of the canvas when the last stroke is undone.
              setRedrawing(true);
              setPaths(drawing);
              onChange(drawing);
            }}
          />
        )}
        {failed && (
          <Txt role="alert" size={13} color={C.muted}>
            Не удалось сохранить рисунок. Попробуй ещё раз.
          </Txt>
        )}
      </View>
    </ActivitySheet>
  );
}

const styles = StyleSheet.create({
  column: { gap: 12 },
  picture: {
    aspectRatio: 320 / 300,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 24,
    overflow: 'hidden',
    backgroundColor: C.card,
  },
});
