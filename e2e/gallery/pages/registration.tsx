/*
 * Steps through a list of registration forms, one at a time. The page adds the footer and the way
 * back to each form, and a counter decides which is shown.
 */
import { type ComponentProps, useState } from 'react';
import { RegistrationPage } from '@/features/onboarding/pairing/RegistrationPage';
import { Button } from '@/ui/kit/Button';

/**
 * Leaves out the two props that the component supplies itself.
 */
type Form = Omit<ComponentProps<typeof RegistrationPage>, 'footer' | 'onBack'>;

const forms: Form[] = [
  { title: 'Начнём вместе', subtitle: 'Место для двоих', brand: true },
  { title: 'Третья страница из четырёх', progress: '3/4' },
  { title: 'Шаг знакомства', onboardingStep: 7, bottom: true },
];

/** The forms of the page that no screen takes, one after another. */
export default function Registration() {
  const [shown, setShown] = useState(0);
  // The counter grows without limit and wraps here: shown = 4 gives 4 % 3 = 1, the second form.
  // Only at 0 is there no way back.
  const form = forms[shown % forms.length];
  const next = () => setShown(shown + 1);
  return (
    form && (
      <RegistrationPage
        {...form}
        onBack={shown ? () => setShown(shown - 1) : undefined}
        footer={<Button title="Дальше" onPress={next} />}
      />
    )
  );
}
