import { useContext } from 'react';
import { usePlace } from '@/platform/views/coveringWindows';
import { useApp, useDeviceValue } from '@/store/storeContext';
import { ActivityMediaActive } from '@/ui/activity/activityContexts';
import { Button } from '@/ui/kit/Button';
import { drawingDraftKey, drawingDraftPaths } from './answerDrafts';
import { DrawingEditor } from './DrawingEditor';
import { useDeckLock } from './useDeckLock';

type Props = {
  draftKey: string;
  disabled?: boolean;
  onSave: (answer: string) => void;
  /** The present answer, if there is one. It refers to a photo: a finished drawing is stored as one. */
  existingAnswer?: string;
  /** The address from which that photo can be shown. */
  imageUri?: string;
};

/**
 * The button that opens the canvas. Every stroke is kept on the device as a draft. The screen clears that draft once
 * the answer has been saved.
 */
export function ActivityDrawingResponse({
  draftKey,
  disabled = false,
  onSave,
  existingAnswer,
  imageUri,
}: Props) {
  const active = useContext(ActivityMediaActive);
  const { deviceValues } = useApp();
  const name = drawingDraftKey(draftKey);
  const draft = useDeviceValue(deviceValues, name);
  const paths = drawingDraftPaths(draft);

  const [openFor, setOpenFor] = usePlace<string | undefined>(`canvas of ${draftKey}`, undefined);
  const open = active && openFor === draftKey;
  if (openFor !== undefined && !open) setOpenFor(undefined);
  useDeckLock(open);

  return (
    <>
      <Button
        title={paths.length > 0 || existingAnswer ? 'Продолжить рисунок' : 'Начать рисовать'}
        // While `draft` is undefined, it hasn't been read from the device yet, and an empty canvas would write over it.
        disabled={disabled || !active || draft === undefined}
        onPress={() => setOpenFor(draftKey)}
      />
      {open && (
        <DrawingEditor
          initialPaths={paths}
          existingAnswer={existingAnswer}
          imageUri={imageUri}
          onChange={(strokes) => deviceValues.set(name, JSON.stringify(strokes))}
          onClose={() => setOpenFor(undefined)}
          onSave={onSave}
        />
      )}
    </>
  );
}
