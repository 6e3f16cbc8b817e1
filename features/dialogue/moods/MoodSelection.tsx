/*
 * Shows one of two views of a mood draft: the list of moods, or the chosen mood with the needs
 * that it offers. The draft belongs to the parent. Each choice makes a new draft with the
 * functions of `moodDraft` and passes it up through `onChange`, and the view follows when it comes
 * back as a prop. Only whether the list of moods is open is kept here.
 */
import { useContext, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { moodLabel } from '@/domain/moods/moodRules';
import { moodNeeds } from '@/domain/moods/moodVocabulary';
import { moodEmoji } from '@/store/moods/currentMood';
import { Icon } from '@/ui/icons/Icon';
import { ROW_REACH, sheetRow, sheetRows } from '@/ui/kit/sheetRow';
import { Txt } from '@/ui/kit/Txt';
import { SheetMenuContext } from '@/ui/menuContexts';
import { MotionPressable } from '@/ui/motion/MotionPressable';
import { C } from '@/ui/tokens';
import { MoodChoices } from './MoodChoices';
import { MoodNeedIcon } from './MoodNeedIcon';
import { MoodOption } from './MoodOption';
import { changeMoodDraft, changeMoodNeedDraft, type MoodDraft } from './moodDraft';

/**
 * `onChange` only reports the draft. Saving it is left to the parent.
 */
type Props = { draft: MoodDraft; onChange: (draft: MoodDraft) => void };

/** First the person chooses a mood, and then what they would like now, such as warmth or a talk. */
export function MoodSelection({ draft, onChange }: Props) {
  // In a sheet's menu the needs are rows without gaps and with larger icons. Elsewhere they are
  // cards, 6 apart.
  const inMenu = useContext(SheetMenuContext);
  const { value } = draft;
  // Read once, on mounting: a draft that already has a mood opens at its summary.
  const [choosing, setChoosing] = useState(!value);

  // The second condition matters when the draft loses its mood later, while `choosing` is false.
  // There would be nothing to sum up then.
  if (choosing || !value) {
    return (
      <MoodChoices
        value={value}
        onChange={(chosen) => {
          // Pressing the mood that is already chosen reports the same draft object again, so the
          // parent hears of that press too.
          onChange(changeMoodDraft(draft, chosen));
          setChoosing(false);
        }}
      />
    );
  }

  // A mood without an entry in `moodNeeds` shows neither the heading nor the group.
  const needs = moodNeeds.get(value) ?? [];
  return (
    <View style={sheetRows}>
      <MotionPressable
        role="button"
        aria-label={`Изменить настроение: ${moodLabel(value)}`}
        onPress={() => setChoosing(true)}
        style={styles.summary}
      >
        <Txt size={34} allowFontScaling={false}>
          {moodEmoji(value)}
        </Txt>
        <Txt size={18} weight="semi" style={styles.label}>
          {moodLabel(value)}
        </Txt>
        <Icon name="chevron-down" size={18} color={C.muted} />
      </MotionPressable>
      {needs.length > 0 && (
        <>
          <Txt role="heading" size={13} weight="semi" color={C.sageDark} style={styles.heading}>
            Чего сейчас хочется?
          </Txt>
          <View role="radiogroup" aria-label="Потребность" style={!inMenu && styles.cards}>
            {needs.map(({ id, title, icon }) => (
              <MoodOption
                key={id}
                title={title}
                sign={
                  <MoodNeedIcon
                    need={id}
                    fallback={icon}
                    size={inMenu ? 18 : 14}
                    color={inMenu ? C.ink : C.sageDark}
                  />
                }
                chosen={id === draft.need}
                onPress={() => onChange(changeMoodNeedDraft(draft, id))}
              />
            ))}
          </View>
        </>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  summary: {
    ...sheetRow,
    backgroundColor: 'rgba(240,232,222,.055)',
  },
  label: { flex: 1 },
  heading: { marginTop: 16, marginBottom: 6, paddingHorizontal: ROW_REACH },
  cards: { gap: 6 },
});
