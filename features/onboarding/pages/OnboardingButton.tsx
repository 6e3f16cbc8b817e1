import type { ComponentProps } from 'react';
import { StyleSheet } from 'react-native';
import { Button } from '@/ui/kit/Button';
import { C, CONTROL } from '@/ui/tokens';

/** The button in the footer of every onboarding page. */
export function OnboardingButton({
  variant = 'primary',
  disabled,
  style,
  ...rest
}: ComponentProps<typeof Button>) {
  const primary = variant === 'primary';
  // A disabled primary button is an opaque slab, since content scrolls beneath the footer.
  const waits = primary && disabled;
  return (
    <Button
      {...rest}
      variant={waits ? 'ghost' : variant}
      disabled={disabled}
      opaque={primary}
      style={[styles.button, waits ? styles.slab : disabled && styles.faded, style]}
    />
  );
}

const styles = StyleSheet.create({
  button: { minHeight: CONTROL.height, flexShrink: 0 },
  // The border of the disabled button takes 1 off its padding, so that nothing moves when the button is enabled.
  slab: {
    backgroundColor: C.cardRaised,
    borderColor: C.line,
    paddingVertical: CONTROL.paddingVertical - 1,
    opacity: 1,
  },
  faded: { opacity: 0.55 },
});
