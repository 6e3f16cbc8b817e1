/*
 * Draws a scenario before it begins: a prompt card with the material's texts, a scrolling block
 * with its length and a shared intro, and below that the buttons. The card keeps no state of its
 * own, and a press goes straight to a callback from the props. Two flags of the material change
 * the layout: `delayedReveal` adds the button with the time to the scrolling block, and `date`
 * adds a second row of buttons.
 */
import { useContext } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import type { IndexedMaterial } from '@/domain/catalogue/types';
import { countedNoun } from '@/domain/language/countedNoun';
import { partnerPhoneIntro } from '@/features/activities/answers/partnerPhoneIntro';
import { ActivityPromptCard } from '@/features/activities/deck/ActivityPromptCard';
import { ActivityActions } from '@/ui/activity/ActivityActions';
import { ActivityCardLayout } from '@/ui/activity/activityContexts';
import { Button } from '@/ui/kit/Button';
import { Txt } from '@/ui/kit/Txt';
import { C, GROWTH } from '@/ui/tokens';

type Props = {
  material: IndexedMaterial;
  category: string | undefined;
  /** For a date with surprises: the time, such as "20:00", until which the answers to its first step stay hidden. */
  revealTime: string;
  /**
   * Called without a time: the card only reports the press, and a changed time can show up here
   * only through `revealTime`.
   */
  onRevealTime: () => void;
  onStart: () => void;
  /** These two are offered for dates. */
  onInvite: () => void;
  onPlan: () => void;
};

/**
 * The height set aside for the row with «Пригласить» and «Запланировать». It is taken off the
 * scrolling block when the material is a date.
 */
const SECOND_ROW = 56;

/** The card of a scenario that hasn't been started yet: what it is about, and the buttons to begin it. */
export function ScenarioStartCard(props: Props) {
  const { title, prompt, minutes, date, delayedReveal } = props.material;
  // When the context gives no height, 210 stands in for it. A date then leaves the scrolling block
  // 210 - 56 = 154. With a height of 70 only 14 would remain, so the lower bound of 28 applies,
  // and the block scrolls instead of vanishing.
  const room = useContext(ActivityCardLayout)?.responseHeight ?? 210;
  return (
    <>
      <ActivityPromptCard
        kindLabel="Сценарий"
        title={title}
        description={prompt === title ? undefined : prompt}
        category={props.category}
      />
      <ActivityActions fullWidth order={-10}>
        <ScrollView
          showsVerticalScrollIndicator={false}
          style={{ flexGrow: 0, maxHeight: Math.max(28, date ? room - SECOND_ROW : room) }}
          contentContainerStyle={styles.about}
        >
          <Txt size={13} weight="semi" maxFontSizeMultiplier={GROWTH.panel} style={styles.centred}>
            {minutes
              ? `Сценарий · ${minutes} ${countedNoun(minutes, 'минута', 'минуты', 'минут')}`
              : 'Сценарий'}
          </Txt>
          <Txt size={12} color={C.muted} maxFontSizeMultiplier={GROWTH.panel} style={styles.centred}>
            {partnerPhoneIntro}
          </Txt>
          {delayedReveal && (
            <Button
              title={`Открыть в ${props.revealTime}`}
              variant="secondary"
              onPress={props.onRevealTime}
            />
          )}
        </ScrollView>
      </ActivityActions>
      <ActivityActions fullWidth={date}>
        <Button title="Начать" onPress={props.onStart} />
      </ActivityActions>
      {date && (
        <ActivityActions fullWidth order={1}>
          <View style={styles.row}>
            <Button title="Пригласить" variant="secondary" onPress={props.onInvite} style={styles.half} />
            <Button title="Запланировать" variant="secondary" onPress={props.onPlan} style={styles.half} />
          </View>
        </ActivityActions>
      )}
    </>
  );
}

/**
 * `flex: 1` gives the two buttons of a row equal widths, however long their titles are.
 */
const styles = StyleSheet.create({
  about: { gap: 6, paddingBottom: 4 },
  centred: { textAlign: 'center' },
  row: { flexDirection: 'row', gap: 10 },
  half: { flex: 1, paddingHorizontal: 8 },
});
