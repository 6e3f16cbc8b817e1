import { C } from '@/ui/tokens';
import { CircleButton } from './CircleButton';

type Props = { label: string; onPress: () => void; disabled?: boolean; size?: number };

/** Sends an answer: a text, a photo or a recording. Its usual size fits beside a text field. */
export function SendButton({ size = 48, disabled = false, ...rest }: Props) {
  return (
    <CircleButton
      {...rest}
      icon="arrow-up"
      size={size}
      iconSize={Math.min(30, Math.round(0.46 * size))}
      background={C.action}
      color={disabled ? C.muted : C.white}
      disabled={disabled}
    />
  );
}
