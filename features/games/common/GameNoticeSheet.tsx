import { ActivitySheet } from '@/features/activities/frame/ActivitySheet';
import { Txt } from '@/ui/kit/Txt';
import { C } from '@/ui/tokens';

type Props = { title: string; text: string; embedded?: boolean; onClose: () => void };

/** Stands in for a game that can't be played, and says why. */
export function GameNoticeSheet({ text, ...sheet }: Props) {
  return (
    <ActivitySheet {...sheet} standard visible full>
      <Txt size={15} color={C.muted}>
        {text}
      </Txt>
    </ActivitySheet>
  );
}
