import { ActivitySheet } from '@/features/activities/frame/ActivitySheet';
import { Txt } from '@/ui/kit/Txt';
import { C } from '@/ui/tokens';

type Props = { title: string; note: string; embedded?: boolean; onClose: () => void };

/** Stands where a game can't be shown, and says why. */
export function GameNoteSheet({ note, ...sheet }: Props) {
  return (
    <ActivitySheet {...sheet} standard visible full>
      <Txt size={15} color={C.muted}>
        {note}
      </Txt>
    </ActivitySheet>
  );
}
