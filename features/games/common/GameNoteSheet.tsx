/*
 * Shows a note, with any children given, as an empty screen inside an activity sheet. The title,
 * `embedded` and `onClose` go on to the sheet unchanged.
 */
import type { ReactNode } from 'react';
import { ActivitySheet } from '@/features/activities/frame/ActivitySheet';
import { EmptyScreen } from '@/ui/kit/EmptyScreen';

type Props = {
  title: string;
  note: string;
  embedded?: boolean;
  onClose: () => void;
  children?: ReactNode;
};

/** Stands where a game can't be shown, and says why. */
export function GameNoteSheet({ note, children, ...sheet }: Props) {
  return (
    <ActivitySheet {...sheet} standard scene>
      <EmptyScreen note={note}>{children}</EmptyScreen>
    </ActivitySheet>
  );
}
