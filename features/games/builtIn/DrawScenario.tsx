import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { DrawingCanvas } from '@/media/drawing/DrawingCanvas';
import { type DrawingStroke, drawingStrokes } from '@/media/drawing/drawingFormat';
import { timeNow, uid } from '@/store/newIds';
import { useApp } from '@/store/storeContext';
import { ActivityActions } from '@/ui/activity/ActivityActions';
import { useArticleLayout } from '@/ui/activity/useArticleLayout';
import { ActivityCircleAction } from '@/ui/kit/ActivityCircleAction';
import { Txt } from '@/ui/kit/Txt';
import type { GameBodyProps } from './gameBody';

/** One drawing by both, which goes to the dialogue. */
export function DrawScenario({ finish }: GameBodyProps) {
  const { state, dispatch } = useApp();
  const [drawing, setDrawing] = useState<DrawingStroke[]>([]);
  useArticleLayout();

  const send = () => {
    const message = { id: uid(), from: state.activePerson, text: '', time: timeNow(), drawing };
    dispatch({ type: 'MESSAGE', message });
    finish({ summary: 'Задание отправляется в диалог.' });
  };
  return (
    <View style={styles.page}>
      <Txt size={15}>Нарисуйте один ваш момент. Можно по очереди добавить деталь.</Txt>
      <DrawingCanvas onChange={setDrawing} />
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
