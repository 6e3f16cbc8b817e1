/*
 * Chooses the controls for a card and passes the answer on to the parent, which holds the value. A
 * deed, a person or an option is a whole answer, so one tap gives it to onSubmit, or to onChange
 * if there is no onSubmit. Typed text, ideas and suggestions first go through onChange, come back
 * as `value`, and are sent by a separate step. What is shown may be worded for the reader or
 * replaced by a name, while options and deeds are sent in their stored form.
 */
import { StyleSheet, View } from 'react-native';
import { useGenderText } from '@/cloud/account/useGenderText';
import { answerLabel, asksForMedia, doneAnswer } from '@/domain/activities/answers';
import { parseIdeas } from '@/domain/activities/ideas';
import type { ScenarioSession } from '@/domain/records/sessions';
import { useApp } from '@/store/storeContext';
import { ActivityCircleAction } from '@/ui/kit/ActivityCircleAction';
import { Button } from '@/ui/kit/Button';
import { Txt } from '@/ui/kit/Txt';
import { C } from '@/ui/tokens';
import { ActivityIdeaReactions } from './ActivityIdeaReactions';
import { ActivityMediaResponse } from './ActivityMediaResponse';
import { ActivityOption } from './ActivityOption';
import { ActivityOptionsPanel } from './ActivityOptionsPanel';
import { ActivityTextResponse } from './ActivityTextResponse';
import type { ResponseProps } from './responseProps';

type Props = ResponseProps & {
  /** Needed for a card that asks what the person thinks of earlier ideas: the session has them. */
  session?: ScenarioSession;
};

/** The button of an answer takes half a row, or a whole one if its label has more letters than this. */
const FITS_HALF_ROW = 36;

/** The field or buttons with which a card is answered, by its `answerFormat`. */
export function ActivityResponse({ session, ...props }: Props) {
  const { card, value, onChange, onSubmit, disabled } = props;
  // The order of these checks decides. A deed, ideas, reactions and media win over a list of
  // options, and options win over suggestions. A "person" card has no branch of its own: it
  // reaches Options through its list, and with an empty list it would go on to the checks below.
  if (card.answerFormat === 'action') return <Action {...props} />;
  if (card.answerFormat === 'idea-reactions') {
    return session ? <ActivityIdeaReactions session={session} {...props} /> : null;
  }
  if (card.answerFormat === 'ideas') return <Ideas {...props} />;
  if (asksForMedia(card)) return <ActivityMediaResponse {...props} />;
  // The key gives each card a fresh mount, so the scroll offset and measured heights in the panel
  // don't carry over from the card before.
  if (card.options?.length) return <Options key={card.id} options={card.options} {...props} />;
  if (card.answerSuggestions?.length) {
    return <Suggestions key={card.id} suggestions={card.answerSuggestions} {...props} />;
  }
  return <ActivityTextResponse value={value} onChange={onChange} onSubmit={onSubmit} disabled={disabled} />;
}

function Action({ card, onChange, onSubmit = onChange, disabled }: ResponseProps) {
  const worded = useGenderText(undefined, 'answer');
  // An empty label falls back to the standard one as well. The label only changes the title:
  // doneAnswer is sent whatever the button says.
  const title = worded(card.actionLabel || doneAnswer);
  return <Button title={title} disabled={disabled} onPress={() => onSubmit(doneAnswer)} />;
}

function Ideas({ value, onChange, onSubmit, disabled }: ResponseProps) {
  // While the text isn't accepted, the field gets no onSubmit, and that alone disables its send
  // button. The hint stays away from a blank field, where nothing wrong has been typed yet.
  const accepted = parseIdeas(value) !== undefined;
  return (
    <View style={styles.ideas}>
      <ActivityTextResponse
        newLines
        label="Твои идеи"
        placeholder="До трёх идей, каждая с новой строки"
        value={value}
        onChange={onChange}
        onSubmit={accepted ? onSubmit : undefined}
        disabled={disabled}
      />
      {!accepted && value.trim() !== '' && (
        <Txt size={11} color={C.muted} aria-live="polite">
          До трёх разных идей, каждая до 240 символов.
        </Txt>
      )}
    </View>
  );
}

function Options({ options, ...props }: ResponseProps & { options: readonly string[] }) {
  const { card, value, disabled, extraHeight } = props;
  const { selfName, partnerName } = useApp().state;
  const choose = props.onSubmit ?? props.onChange;
  // The option is what is stored, compared with `value` and used as the key, so options must
  // differ from each other. The label is only for display: "partner" may show as «Олег». If no
  // label is found, the option shows itself.
  const choices = options.map((option) => ({
    option,
    label: answerLabel(card, option, { selfName, partnerName }) || option,
  }));

  if (card.answerFormat === 'person') {
    return (
      <View style={styles.persons}>
        {choices.map(({ option, label }) => (
          <ActivityCircleAction
            key={option}
            icon="user"
            size={80}
            label={label}
            showLabel
            selected={value === option}
            disabled={disabled}
            onPress={() => choose(option)}
          />
        ))}
      </View>
    );
  }
  // A label of 36 characters still gets half a row, and one of 37 a whole one. The authored text
  // is counted, before it is worded for the reader, so «готов(а)» counts as 8.
  return (
    <ActivityOptionsPanel role="radiogroup" label="Варианты ответа" extraHeight={extraHeight}>
      {choices.map(({ option, label }) => (
        <ActivityOption
          key={option}
          label={label}
          wide={label.length > FITS_HALF_ROW}
          selected={value === option}
          disabled={disabled}
          onPress={() => choose(option)}
        />
      ))}
    </ActivityOptionsPanel>
  );
}

/** A suggestion only fills the field: the person may want to put it their own way. */
function Suggestions({ suggestions, ...props }: ResponseProps & { suggestions: readonly string[] }) {
  const { value, onChange, onSubmit, disabled, extraHeight } = props;
  const worded = useGenderText(undefined, 'answer');
  const field = (
    <ActivityTextResponse
      placeholder="Или свой ответ…"
      value={value}
      onChange={onChange}
      onSubmit={onSubmit}
      disabled={disabled}
    />
  );
  // As the footer, the field stays mounted while somebody types and the options make way. A
  // suggestion is compared in its worded form, because that is what a press puts into the field;
  // once the person edits the text, it no longer shows as selected.
  return (
    <ActivityOptionsPanel footer={field} extraHeight={extraHeight}>
      {suggestions.map((suggestion) => (
        <ActivityOption
          key={suggestion}
          role="button"
          label={suggestion}
          wide={suggestion.length > FITS_HALF_ROW}
          selected={value === worded(suggestion)}
          disabled={disabled}
          onPress={() => onChange(worded(suggestion))}
        />
      ))}
    </ActivityOptionsPanel>
  );
}

const styles = StyleSheet.create({
  ideas: { gap: 6 },
  persons: { flexDirection: 'row', justifyContent: 'center', gap: 28 },
});
