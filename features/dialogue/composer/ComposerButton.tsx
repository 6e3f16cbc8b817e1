/*
 * Gives the composer's round buttons their common sizes, with a muted icon on a transparent
 * background unless the caller chooses other colours; the sizes come after the spread props, so
 * these can't replace them.
 */
import type { IconName } from '@/ui/icons/Icon';
import { CircleButton } from '@/ui/kit/CircleButton';
import { C } from '@/ui/tokens';
import { CHAT_COMPOSER_ICON_SIZE, CHAT_COMPOSER_SIZE, CHAT_COMPOSER_TOUCH_SIZE } from './composerSizes';

type Props = { icon: IconName; label: string; onPress: () => void; color?: string; background?: string };

export function ComposerButton({ color = C.muted, background = 'transparent', ...rest }: Props) {
  return (
    <CircleButton
      {...rest}
      size={CHAT_COMPOSER_SIZE}
      touchSize={CHAT_COMPOSER_TOUCH_SIZE}
      iconSize={CHAT_COMPOSER_ICON_SIZE}
      color={color}
      background={background}
    />
  );
}
