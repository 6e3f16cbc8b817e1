import { type ReactNode, useContext } from 'react';
import { ActivitySheetHost } from '@/ui/activity/activityContexts';
import { Sheet } from '@/ui/sheet/Sheet';
import { ActivityFrame, type ActivityFrameProps } from './ActivityFrame';

export type ActivitySheetProps = Omit<ActivityFrameProps, 'children'> & {
  children?: ReactNode;
  /**
   * Draws a plain sheet, for a side page such as a form. `title`, `headerRight`, `footer` and `overlay` have an effect
   * only there.
   */
  standard?: boolean;
  /** Draws a frame of its own even where a component above has drawn one already. */
  independent?: boolean;
};

/**
 * The full screen around every activity, question, game and date. Where a component above draws one frame for several
 * screens (`ActivitySheetHost`), this draws only the content.
 */
export function ActivitySheet({ standard, independent, ...props }: ActivitySheetProps) {
  const hosted = useContext(ActivitySheetHost);
  if (standard) {
    return <Sheet name="Активность" {...props} visible full portrait embedded={!hosted && props.embedded} />;
  }
  return hosted && !independent ? props.children : <ActivityFrame {...props} />;
}
