/*
 * Asks for the birthday with wheels and keeps the answer in the props of the questions. Turning a
 * wheel stores a date at once through `setBirthday`. The first button stops the wheels, stores the
 * date they show and goes on if that date isn't in the future; the second clears the date and goes
 * on.
 */
import { useRef } from 'react';
import { StyleSheet, View } from 'react-native';
import { validDate } from '@/domain/calendar/calendarRules';
import type { OnboardingQuestionsProps } from '@/features/onboarding/contract/pageProps';
import { nextOnboardingStep, onboardingProgress } from '@/features/onboarding/contract/steps';
import {
  type BirthdayHandle,
  FIRST_BIRTHDAY,
  OnboardingBirthday,
} from '@/features/onboarding/pages/OnboardingBirthday';
import { OnboardingButton } from '@/features/onboarding/pages/OnboardingButton';
import { OnboardingPage } from '@/features/onboarding/pages/OnboardingPage';
import { useToday } from '@/platform/running/useNow';

export function BirthdayQuestion(props: OnboardingQuestionsProps) {
  const { step, birthday, setBirthday } = props;
  const goOn = () => props.setStep(nextOnboardingStep(step));
  const today = useToday();
  const wheels = useRef<BirthdayHandle>(null);
  return (
    <OnboardingPage
      question="Когда твой день рождения?"
      step={onboardingProgress(step)}
      onBack={props.back}
      footer={
        <>
          <OnboardingButton
            title="Дальше"
            disabled={birthday !== undefined && (!validDate(birthday) || birthday > today)}
            onPress={() => {
              // A wheel may still be turning, and `birthday` doesn't have its day yet.
              const chosen = wheels.current?.stop() ?? birthday ?? FIRST_BIRTHDAY;
              setBirthday(chosen);
              // `disabled` was judged by the stored `birthday`, but stopping the wheels may give a
              // later one, so the date is compared again. A future date is stored, yet the page
              // stays.
              if (chosen <= today) goOn();
            }}
          />
          <OnboardingButton
            variant="ghost"
            title="Пропустить"
            onPress={() => {
              // Without an argument the stored date becomes undefined, which also discards a date
              // that the wheels have already reported.
              setBirthday();
              goOn();
            }}
          />
        </>
      }
    >
      <View style={styles.wheels}>
        <OnboardingBirthday ref={wheels} value={birthday} onChange={setBirthday} />
      </View>
      {props.problem}
    </OnboardingPage>
  );
}

const styles = StyleSheet.create({
  wheels: { flexGrow: 1, justifyContent: 'center', paddingVertical: 24 },
});
