import { useEffect } from 'react';
import { StyleSheet, View } from 'react-native';
import { drawingDraftPaths } from '@/features/activities/answers/answerDrafts';
import { DrawingCanvas } from '@/media/drawing/DrawingCanvas';
import { drawingStrokes } from '@/media/drawing/drawingFormat';
import { lightDrawing } from '@/media/drawing/lightDrawing';
import { usePlace } from '@/platform/views/coveringWindows';
import { timeNow, uid } from '@/store/newIds';
import { useApp, useDeviceValue } from '@/store/storeContext';
import { ActivityActions } from '@/ui/activity/ActivityActions';
import { useArticleLayout } from '@/ui/activity/useArticleLayout';
import { ActivityCircleAction } from '@/ui/kit/ActivityCircleAction';
import { Txt } from '@/ui/kit/Txt';
import { GROWTH } from '@/ui/tokens';
import { usePageFocus } from '@/ui/viewport/usePageFocus';
import type { GameBodyProps } from './gameBody';

const KEY = 'drawing:game';

/**
 * The partners make one drawing together and send it to the dialogue. An unfinished drawing is kept if the phone ends
 * the application, and deleted when the person leaves the game.
 */
export function DrawScenario({ finish }: GameBodyProps) {
  const { state, dispatch, deviceValues } = useApp();
  const stored = useDeviceValue(deviceValues, KEY);
  /** The drawing so far. If another screen interrupts the game, `usePlace` keeps it until the game opens again. */
  const [drawn, setDrawn] = usePlace<string | undefined>(KEY, undefined);
  const drawing = drawingDraftPaths(drawn ?? stored);
  useEffect(() => () => deviceValues.set(KEY, null), [deviceValues]);
  useArticleLayout();
  const page = usePageFocus();

  const send = () => {
    const sent = { text: '', drawing: lightDrawing(drawing) };
    const message = { id: uid(), from: state.activePerson, time: timeNow(), ...sent };
    dispatch({ type: 'MESSAGE', message });
    finish({ summary: 'Задание отправляется в диалог.', messageId: message.id });
  };
  return (
    <View ref={page} style={styles.page}>
      {/* Small text: on a small phone, the drawing board below it has to end above the button. */}
      <Txt role="heading" size={15} maxFontSizeMultiplier={GROWTH.heading}>
        Нарисуйте один ваш момент. Можно по очереди добавить деталь.
      </Txt>
      {/* An empty canvas would write over a drawing that hasn't been read yet. */}
      {stored !== undefined && (
        <DrawingCanvas
          initialPaths={drawing}
          onChange={(strokes) => {
            const text = JSON.stringify(strokes);
            setDrawn(text);
            deviceValues.set(KEY, text);
          }}
        />
      )}
      <ActivityActions fullWidth>
        <View style={styles.action}>
          <ActivityCircleAction
            icon="check"
            label="Готово"
            disabled={drawingStrokes(drawing).length === 0}
            onPress={send}
          />
        </View>
      </ActivityActions>
    </View>
  );
}

const styles = StyleSheet.create({
  page: { gap: 14 },
  action: { alignItems: 'center' },
});
