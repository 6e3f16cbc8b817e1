/*
 * Draws the options and the text field for one question and keeps no answer of its own. The answer
 * comes in through props, and a press or typing sends a complete new one through `onChange`, so
 * the owner can simply replace the old. Submitting the text field calls `onNext`, and after a
 * failed save a separate button calls `onRetry`.
 */
import { StyleSheet, View } from 'react-native';
import {
  myNuancesOptionLabel,
  myNuancesOptions,
  myNuancesQuestions,
} from '@/domain/questionnaire/questionnaire';
import type { MyNuancesAnswer } from '@/domain/records/preferences';
import { ActivityOption } from '@/features/activities/answers/ActivityOption';
import { ActivityOptionsPanel } from '@/features/activities/answers/ActivityOptionsPanel';
import { ActivityTextResponse } from '@/features/activities/answers/ActivityTextResponse';
import { ActivityActions } from '@/ui/activity/ActivityActions';
import { Button } from '@/ui/kit/Button';
import { Txt } from '@/ui/kit/Txt';
import { C, GROWTH } from '@/ui/tokens';

type Props = {
  /**
   * Counts from 0. It picks the options, decides the submit label and, as a key, gives the options
   * panel a fresh start on another question.
   */
  index: number;
  answer: MyNuancesAnswer;
  /**
   * Affects just the wording of the option labels, not which options are offered.
   */
  gender?: string | null;
  /** One of the two partners is known to be a minor. */
  withMinor: boolean;
  disabled: boolean;
  /**
   * Receives both halves of the answer, choices and text, even if one of them is unchanged.
   */
  onChange: (answer: MyNuancesAnswer) => void;
  onNext: () => void;
  /** The answers could not be saved. */
  error: boolean;
  onRetry: () => void;
};

/** The controls under a question. The person can choose any number of options and add their own words. */
export function AnswerPanel(props: Props) {
  const { index, answer, gender, withMinor, disabled, onChange, onNext, error, onRetry } = props;
  const { choices, text } = answer;
  // With a minor in the pair, adult options are dropped unless they were chosen earlier. A chosen
  // one has to stay visible, or the person couldn't untick it; after that it disappears.
  const options = myNuancesOptions(index, choices).filter(
    ({ id, adult }) => !(adult && withMinor) || choices.includes(id),
  );
  // Builds a new array and leaves the given one untouched. New choices go to the end: from ['a',
  // 'b'], pressing 'a' gives ['b'], and pressing it again gives ['b', 'a'].
  const toggle = (id: string) =>
    onChange({
      text,
      choices: choices.includes(id) ? choices.filter((one) => one !== id) : [...choices, id],
    });

  // An empty text may be submitted if at least one option is chosen. The last question gets the
  // label for saving: with three questions that is index 2.
  const footer = (
    <View style={styles.footer}>
      <ActivityTextResponse
        value={text}
        label="Свой ответ"
        placeholder="Свои варианты через запятую"
        submitLabel={
          index < myNuancesQuestions.length - 1 ? 'Подтвердить ответ и продолжить' : 'Сохранить ответы'
        }
        allowEmptySubmit={choices.length > 0}
        disabled={disabled}
        onChange={(typed) => onChange({ choices, text: typed })}
        onSubmit={onNext}
      />
      {error && (
        <>
          <Txt role="alert" size={13} color={C.ember}>
            Не удалось сохранить ответы. Повтори сохранение.
          </Txt>
          <Button prominent title="Повторить сохранение" onPress={onRetry} />
        </>
      )}
    </View>
  );
  return (
    <ActivityActions fullWidth>
      <ActivityOptionsPanel key={index} compactProgress footer={footer}>
        <Txt size={11} color={C.muted} maxFontSizeMultiplier={GROWTH.panel} style={styles.hint}>
          Можно выбрать несколько вариантов и добавить свой.
        </Txt>
        {options.map((option) => {
          // The length is that of the worded label, so gender can change the layout: 36 characters
          // stay narrow, 37 become wide.
          const label = myNuancesOptionLabel(option, gender);
          return (
            <ActivityOption
              key={option.id}
              role="checkbox"
              label={label}
              wide={label.length > 36}
              selected={choices.includes(option.id)}
              disabled={disabled}
              onPress={() => toggle(option.id)}
            />
          );
        })}
      </ActivityOptionsPanel>
    </ActivityActions>
  );
}

const styles = StyleSheet.create({ footer: { gap: 8 }, hint: { width: '100%', textAlign: 'center' } });
