import { useRef, useState } from 'react';
import { StyleSheet } from 'react-native';
import { useHasPartner } from '@/cloud/account/useAccount';
import { serverNow } from '@/domain/base/clocks';
import { moodDayStamp } from '@/domain/moods/moodRules';
import { memberName, otherPerson } from '@/domain/pair/persons';
import type { MoodValue } from '@/domain/records/moods';
import { useLatest } from '@/platform/running/useLatest';
import { useNow } from '@/platform/running/useNow';
import { currentMood } from '@/store/moods/currentMood';
import { useApp } from '@/store/storeContext';
import { Button } from '@/ui/kit/Button';
import { Txt } from '@/ui/kit/Txt';
import { useModalMotion } from '@/ui/motion/useModalMotion';
import { Sheet } from '@/ui/sheet/Sheet';
import { C } from '@/ui/tokens';
import { MoodSelection } from './MoodSelection';
import { type MoodSnapshot, moodDraft, moodDraftAction } from './moodDraft';

type Props = {
  visible: boolean;
  onClose: () => void;
  /** Called in place of `onClose` when the person closes the sheet by its button and has a mood for today. */
  onDone?: () => void;
  doneLabel?: string;
  /** The mood that is chosen when the sheet opens, in place of the stored one. */
  seed?: MoodValue;
};

/** One's own mood of the day. The choice is saved when the sheet closes, in whichever way. */
export function MoodSheet(props: Props) {
  // The sheet is mounted anew for every opening, and so begins with `seed` or the stored mood.
  return props.visible ? <OpenMoodSheet {...props} /> : null;
}

function OpenMoodSheet({ onClose, onDone, doneLabel = 'Готово', seed }: Props) {
  const { state, dispatch, toast } = useApp();
  const motion = useModalMotion(true, true, false, 'sheet');
  const [snapshot] = useState<MoodSnapshot>(() => ({ person: state.activePerson, day: moodDayStamp() }));
  const stored = currentMood(state, state.activePerson, useNow());
  // Until the person chooses something here, the stored mood shows, also if it changes on another device of theirs.
  const [chosen, setChosen] = useState(() => (seed ? moodDraft(stored, seed) : undefined));
  const draft = chosen ?? moodDraft(stored);
  const hasPartner = useHasPartner();
  const closed = useRef(false);

  const close = useLatest((byButton: boolean) => {
    if (closed.current) return;
    closed.current = true;
    const now = serverNow();
    const action = chosen && moodDraftAction(state, chosen, snapshot, now);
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
      {hasPartner && (
        <Txt size={13} color={C.muted} style={styles.told}>
          {`${memberName(state, otherPerson(state.activePerson))} увидит новое настроение в диалоге как твоё сообщение.`}
        </Txt>
      )}
      <MoodSelection draft={draft} onChange={setChosen} />
    </Sheet>
  );
}

const styles = StyleSheet.create({
  told: { marginBottom: 10 },
});
