/*
 * Shows a problem as an alert to screen readers, and renders nothing for an empty text.
 */
import { Txt, type TxtProps } from '@/ui/kit/Txt';
import { C } from '@/ui/tokens';

export function ProblemLine({ text, ...rest }: TxtProps & { text: string }) {
  if (!text) return null;
  return (
    <Txt role="alert" aria-live="polite" size={13} color={C.ember} {...rest}>
      {text}
    </Txt>
  );
}
