/*
 * Lets a person rate each idea of the pair by one choice in a row of options. The whole answer
 * lives in the encoded string `value`, which the parent holds: each press decodes it, changes one
 * choice, encodes it again and hands it back. There is no button to send, because the press that
 * makes the answer complete also submits it.
 */
import { StyleSheet, View } from 'react-native';
import {
  encodeIdeaReactions,
  type Idea,
  type IdeaChoice,
  ideaChoices,
  ideaReactions,
  ideasForCard,
  validIdeaReactions,
} from '@/domain/activities/ideas';
import type { ScenarioSession } from '@/domain/records/sessions';
import { Txt } from '@/ui/kit/Txt';
import { C, GROWTH } from '@/ui/tokens';
import { ActivityOption } from './ActivityOption';
import { ActivityOptionsPanel } from './ActivityOptionsPanel';
import type { ResponseProps } from './responseProps';

type Props = ResponseProps & { session: ScenarioSession };

/** What the person thinks of each idea that the two have written. The answer is sent once every idea has a choice. */
export function ActivityIdeaReactions({
  session,
  card,
  value,
  onChange,
  onSubmit,
  disabled,
  extraHeight,
}: Props) {
  const ideas = ideasForCard(session, card);
  // A value that can't be read as reactions counts as no choices yet.
  const current = ideaReactions(value) ?? [];

  // Rebuilds the answer in the order of `ideas`, whatever the order of the presses.
  const choose = (chosen: Idea, choice: IdeaChoice) => {
    const answer = encodeIdeaReactions(
      ideas.flatMap((idea) => {
        const reaction = idea === chosen ? choice : current.find(({ id }) => id === idea.id)?.choice;
        // Ideas without a choice are left out. With ideas A, B and C and a choice for A, a press
        // on B encodes A and B only.
        return reaction ? [{ ...idea, choice: reaction }] : [];
      }),
    );
    onChange(answer);
    // Checks and sends the string just built, because `value` still holds the answer from before
    // this press. After completion, a changed choice submits again.
    if (validIdeaReactions(session, card, answer)) onSubmit?.(answer);
  };

  return (
    <ActivityOptionsPanel grid={false} extraHeight={extraHeight}>
      <Txt size={11} color={C.muted} maxFontSizeMultiplier={GROWTH.panel}>
        Отметь каждую идею. Последний выбор сохранит ответы.
      </Txt>
      {ideas.map((idea) => {
        const reaction = current.find(({ id, text }) => id === idea.id && text === idea.text);
        return (
          <View key={idea.id} style={styles.idea}>
            <Txt size={13} maxFontSizeMultiplier={GROWTH.heading} style={styles.text}>
              {idea.text}
            </Txt>
            <View role="radiogroup" aria-label={idea.text} style={styles.choices}>
              {ideaChoices.map(({ id, title }) => (
                <ActivityOption
                  key={id}
                  inline
                  label={title}
                  selected={reaction?.choice === id}
                  disabled={disabled}
                  onPress={() => choose(idea, id)}
                />
              ))}
            </View>
          </View>
        );
      })}
    </ActivityOptionsPanel>
  );
}

const styles = StyleSheet.create({
  idea: { gap: 6, paddingTop: 4 },
  text: { lineHeight: 19 },
  choices: { flexDirection: 'row', gap: 6 },
});
