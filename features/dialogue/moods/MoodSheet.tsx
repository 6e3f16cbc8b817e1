import { StyleSheet } from 'react-native';
import { useHasPartner } from '@/cloud/account/useAccount';
import { serverNow } from '@/domain/base/clocks';
import { moodDayStamp } from '@/domain/moods/moodRules';
import { memberName, otherPerson } from '@/domain/pair/persons';
import type { MoodValue } from '@/domain/records/moods';
import { useLatest } from '@/platform/running/useLatest';
import { useNow } from '@/platform/running/useNow';
import { usePlace, useUnfinished } from '@/platform/views/coveringWindows';
import { currentMood } from '@/store/moods/currentMood';
import { useApp } from '@/store/storeContext';
import { Button } from '@/ui/kit/Button';
import { Txt } from '@/ui/kit/Txt';
import { useModalMotion } from '@/ui/motion/useModalMotion';
import { Sheet } from '@/ui/sheet/Sheet';
import { C } from '@/ui/tokens';
import { MoodSelection } from './MoodSelection';
import { type MoodDraft, moodDraft, moodDraftAction } from './moodDraft';

type Props = {
  visible: boolean;
  onClose: () => void;
  /** Called in place of `onClose` when the person closes the sheet by its button and has a mood for today. */
  onDone?: () => void;
  doneLabel?: string;
  /** The mood that is chosen when the sheet opens, in place of the stored one. */
  seed?: MoodValue;
};

/**
 * One's own mood of the day. The choice is saved when the person closes the sheet, in whichever way. If a notice calls
 * them away from it, nothing is saved, and the choice is still there when the sheet opens again.
 */
export function MoodSheet(props: Props) {
  // The sheet is mounted anew for every opening, and so begins with `seed` or the stored mood.
  return props.visible ? <OpenMoodSheet {...props} /> : null;
}

function OpenMoodSheet({ onClose, onDone, doneLabel = 'Готово', seed }: Props) {
  const { state, dispatch, toast } = useApp();
  const motion = useModalMotion(true, true, false, 'sheet');
  const stored = currentMood(state, state.activePerson, useNow());
  const told = stored?.value;
  const choiceOf = (draft: MoodDraft) => ({
    draft,
    replaces: told,
    person: state.activePerson,
    day: moodDayStamp(),
  });
  const [choice, setChoice] = usePlace('mood', () => seed && choiceOf(moodDraft(stored, seed)));
  // The stored mood shows until the person chooses something here, and again once they have told another one elsewhere.
  const chosen = choice && choice.replaces === told ? choice : undefined;
  useUnfinished(() => chosen !== undefined && !motion.closing);
  const draft = chosen?.draft ?? moodDraft(stored);
  const hasPartner = useHasPartner();

  /** Returns whether the person has a mood for today. */
  const save = useLatest(() => {
    const now = serverNow();
    const action = chosen && moodDraftAction(state, draft, chosen, now);
    const isLate = chosen !== undefined && chosen.day !== moodDayStamp(now);
    if (action) dispatch(action);
    else if (isLate) toast('Выбери настроение на сегодня ещё раз.');
    return draft.value !== undefined && !isLate;
  });
  const complete = () => (save() && onDone ? onDone() : onClose());

  return (
    <Sheet
      visible
      title="Как ты сейчас?"
      transition={motion}
      beforeClose={(proceed) => proceed(save)}
      onClose={onClose}
      footer={
        <Button prominent title={doneLabel} disabled={!draft.value} onPress={() => motion.exit(complete)} />
      }
    >
      {hasPartner && (
        <Txt size={13} color={C.muted} style={styles.told}>
          {`${memberName(state, otherPerson(state.activePerson))} увидит новое настроение в диалоге как твоё сообщение.`}
        </Txt>
      )}
      <MoodSelection draft={draft} onChange={(draft) => setChoice(choiceOf(draft))} />
    </Sheet>
  );
}

const styles = StyleSheet.create({
  told: { marginBottom: 10 },
});
