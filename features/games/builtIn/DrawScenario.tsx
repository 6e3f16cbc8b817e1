import { useEffect } from 'react';
import { StyleSheet, View } from 'react-native';
import { drawingDraftPaths } from '@/features/activities/answers/answerDrafts';
import { DrawingCanvas } from '@/media/drawing/DrawingCanvas';
import { drawingStrokes } from '@/media/drawing/drawingFormat';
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
 * One drawing by both, which goes to the dialogue. It is there again when the phone has ended the application meanwhile;
 * whoever leaves the game gives it up.
 */
export function DrawScenario({ finish }: GameBodyProps) {
  const { state, dispatch, deviceValues } = useApp();
  const stored = useDeviceValue(deviceValues, KEY);
  /** What has been drawn here. It outlives the game when that has to make way. */
  const [drawn, setDrawn] = usePlace<string | undefined>(KEY, undefined);
  const drawing = drawingDraftPaths(drawn ?? stored);
  useEffect(() => () => deviceValues.set(KEY, null), [deviceValues]);
  useArticleLayout();
  const page = usePageFocus();

  const send = () => {
    const message = { id: uid(), from: state.activePerson, text: '', time: timeNow(), drawing };
    dispatch({ type: 'MESSAGE', message });
    finish({ summary: 'Задание отправляется в диалог.', messageId: message.id });
  };
  return (
    <View ref={page} style={styles.page}>
      {/* On a small phone, the board below it would reach under the button otherwise. */}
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
