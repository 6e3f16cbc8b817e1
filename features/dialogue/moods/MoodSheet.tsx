import { useRef, useState } from 'react';
import { moodDayStamp } from '@/domain/moods/moodRules';
import type { MoodValue } from '@/domain/records/moods';
import { useLatest } from '@/platform/useLatest';
import { currentMood } from '@/store/moods/currentMood';
import { useApp } from '@/store/storeContext';
import { Button } from '@/ui/kit/Button';
import { useModalMotion } from '@/ui/motion/useModalMotion';
import { Sheet } from '@/ui/sheet/Sheet';
import { MoodSelection } from './MoodSelection';
import { type MoodSnapshot, moodDraft, moodDraftAction } from './moodDraft';

type Props = {
  visible: boolean;
  onClose: () => void;
  /** In place of `onClose`, when the sheet is left by its button with a mood for today. */
  onDone?: () => void;
  doneLabel?: string;
  /** The mood to begin with. */
  seed?: MoodValue;
};

/** One's own mood of the day. The choice is saved when the sheet closes, in whichever way. */
export function MoodSheet(props: Props) {
  // Every opening begins with what is stored.
  return props.visible ? <OpenMoodSheet {...props} /> : null;
}

function OpenMoodSheet({ onClose, onDone, doneLabel = 'Готово', seed }: Props) {
  const { state, dispatch, toast } = useApp();
  const motion = useModalMotion(true, true, false, 'sheet');
  const [snapshot] = useState<MoodSnapshot>(() => ({ person: state.activePerson, day: moodDayStamp() }));
  const [draft, setDraft] = useState(() => moodDraft(currentMood(state, state.activePerson), seed));
  const closed = useRef(false);

  const close = useLatest((byButton: boolean) => {
    if (closed.current) return;
    closed.current = true;
    const now = Date.now();
    const action = moodDraftAction(state, draft, snapshot, now);
    const sameDay = snapshot.day === moodDayStamp(now);
    if (action) dispatch(action);
    else if (draft.value && !sameDay) toast('Выбери настроение на сегодня ещё раз.');
    if (onDone && byButton && draft.value && sameDay) onDone();
    else onClose();
  });

  return (
    <Sheet
      visible
      title="Как ты сейчас?"
      transition={motion}
      onClose={() => close(false)}
      footer={
        <Button
          prominent
          title={doneLabel}
          disabled={!draft.value}
          onPress={() => motion.exit(() => close(true))}
        />
      }
    >
      <MoodSelection draft={draft} onChange={setDraft} />
    </Sheet>
  );
}
