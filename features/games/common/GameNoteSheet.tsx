import { ActivitySheet } from '@/features/activities/frame/ActivitySheet';
import { Txt } from '@/ui/kit/Txt';
import { C } from '@/ui/tokens';

type Props = { title: string; note: string; onClose: () => void };

/** Stands where a game can't be shown, and says why. */
export function GameNoteSheet({ title, note, onClose }: Props) {
  return (
    <ActivitySheet standard visible full title={title} onClose={onClose}>
      <Txt size={15} color={C.muted}>
        {note}
      </Txt>
    </ActivitySheet>
  );
}
