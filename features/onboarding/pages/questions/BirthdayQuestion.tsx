import { StyleSheet, View } from 'react-native';
import { validDate } from '@/domain/calendar/calendarRules';
import type { OnboardingQuestionsProps } from '@/features/onboarding/contract/pageProps';
import { nextOnboardingStep, onboardingProgress } from '@/features/onboarding/contract/steps';
import { FIRST_BIRTHDAY, OnboardingBirthday } from '@/features/onboarding/pages/OnboardingBirthday';
import { OnboardingButton } from '@/features/onboarding/pages/OnboardingButton';
import { OnboardingPage } from '@/features/onboarding/pages/OnboardingPage';
import { useToday } from '@/platform/useNow';

export function BirthdayQuestion(props: OnboardingQuestionsProps) {
  const { step, birthday, setBirthday } = props;
  const goOn = () => props.setStep(nextOnboardingStep(step));
  const today = useToday();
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
              if (!birthday) setBirthday(FIRST_BIRTHDAY);
              goOn();
            }}
          />
          <OnboardingButton
            variant="ghost"
            title="Пропустить"
            onPress={() => {
              setBirthday();
              goOn();
            }}
          />
        </>
      }
    >
      <View style={styles.wheels}>
        <OnboardingBirthday value={birthday} onChange={setBirthday} />
      </View>
      {props.problem}
    </OnboardingPage>
  );
}

const styles = StyleSheet.create({
  wheels: { flexGrow: 1, justifyContent: 'center', paddingVertical: 24 },
});
