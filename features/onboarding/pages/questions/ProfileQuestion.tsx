/*
 * Asks for the name that the partner uses and for the gender. What is typed goes straight to the
 * shared answers through `store`, so this page holds no state of its own. Both the button and the
 * form's own saving can lead on, but neither does so before a gender is chosen.
 */
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import type { Gender, OnboardingQuestionsProps } from '@/features/onboarding/contract/pageProps';
import { partnerNamePromise } from '@/features/onboarding/contract/smallTexts';
import { nextOnboardingStep, onboardingProgress } from '@/features/onboarding/contract/steps';
import { NicknameForm } from '@/features/onboarding/pages/NicknameForm';
import { OnboardingButton } from '@/features/onboarding/pages/OnboardingButton';
import { OnboardingChoice } from '@/features/onboarding/pages/OnboardingChoice';
import { OnboardingPage } from '@/features/onboarding/pages/OnboardingPage';
import { chosenByArrows } from '@/platform/input/keyControl';
import { Txt } from '@/ui/kit/Txt';
import { C } from '@/ui/tokens';

/**
 * `value` is what gets stored, `title` what the person reads. The choices are drawn in this order.
 */
const genders: readonly { value: Gender; title: string }[] = [
  { value: 'male', title: 'Мужской' },
  { value: 'female', title: 'Женский' },
];

export function ProfileQuestion(props: OnboardingQuestionsProps) {
  const { step, name, avatar, gender, profilePicking, setName, setAvatar, setGender } = props;
  // Serves both drafts and saving. A missing avatar may be null while the form gives undefined;
  // `??` makes them equal, so typing a name without having a photo never calls `setAvatar`.
  const store = (nextName: string, photo?: string) => {
    setName(nextName);
    // `setAvatar` without a photo removes the one on the server. So it is called only if the photo has changed.
    if (photo !== (avatar ?? undefined)) setAvatar(photo);
  };
  // With larger letters each of the two choices takes the whole width.
  const flexBasis = useWindowDimensions().fontScale > 1.3 ? '100%' : 140;
  const goOn = () => props.setStep(nextOnboardingStep(step));
  return (
    <OnboardingPage
      question={`Как тебя называет твой партнёр? ${partnerNamePromise}`}
      step={onboardingProgress(step)}
      onBack={props.back}
      footer={
        <OnboardingButton
          title="Продолжить"
          disabled={!name.trim() || !gender || profilePicking}
          onPress={() => {
            // `store` keeps the name as it was given, spaces included. They are cut off here, so "
            // Аня " becomes "Аня". A name of spaces alone leaves the button disabled.
            setName(name.trim());
            goOn();
          }}
        />
      }
    >
      <View style={styles.name}>
        <NicknameForm
          mode="name"
          hideSubmit
          name={name}
          photo={avatar ?? undefined}
          onSave={(nextName, photo) => {
            store(nextName, photo);
            // The form can save before a gender is chosen. The name is then kept, and the page
            // waits.
            if (gender) goOn();
          }}
          onDraftChange={store}
          onPickingChange={props.setProfilePicking}
          onError={props.setError}
        />
      </View>
      <Txt size={13} color={C.muted} style={styles.caption}>
        Пол
      </Txt>
      <View role="radiogroup" aria-label="Пол" {...chosenByArrows} style={styles.choices}>
        {genders.map(({ value, title }) => (
          <View key={value} style={[styles.choice, { flexBasis }]}>
            <OnboardingChoice title={title} selected={value === gender} onPress={() => setGender(value)} />
          </View>
        ))}
      </View>
      {props.problem}
    </OnboardingPage>
  );
}

/**
 * With a basis of 140 and a gap of 10, two choices need a width of 290 to share a line. In less
 * space, or with a basis of 100%, they wrap, and `flexGrow` stretches each over its line.
 */
const styles = StyleSheet.create({
  name: { marginTop: 28 },
  caption: { marginTop: 24, marginBottom: 8 },
  choices: { flexDirection: 'row', flexWrap: 'wrap', gap: 10 },
  choice: { flexGrow: 1 },
});
