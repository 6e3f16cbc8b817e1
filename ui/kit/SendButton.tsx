import { C } from '@/ui/tokens';
import { CircleButton } from './CircleButton';

type Props = { label: string; onPress: () => void; disabled?: boolean; size?: number };

/** Sends an answer, whatever it is made of. It stands beside a field unless it is given another size. */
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
