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
  /** A drawing that has become a photo already, and the address that shows it. */
  existingAnswer?: string;
  imageUri?: string;
};

/** Opens the canvas, and keeps every stroke on the device. The screen clears them once the answer is saved. */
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
        // An empty canvas would write over a draft that hasn't been read yet.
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
