import { type ReactNode, useContext } from 'react';
import { ActivitySheetHost } from '@/ui/activity/activityContexts';
import { ActivityContentScope } from '@/ui/activity/activityScopes';
import { Sheet } from '@/ui/sheet/Sheet';
import { ActivityFrame, type ActivityFrameProps } from './ActivityFrame';

export type ActivitySheetProps = Omit<ActivityFrameProps, 'children'> & {
  children?: ReactNode;
  /** A plain sheet, for a side page such as a form. Only there `title`, `headerRight`, `footer` and `overlay` count. */
  standard?: boolean;
  /** With a frame of its own even inside a host that has one. */
  independent?: boolean;
};

/** What every activity, question, game and date stands in. One frame serves all the screens of a host's deck. */
export function ActivitySheet({ standard, independent, ...props }: ActivitySheetProps) {
  const hosted = useContext(ActivitySheetHost);
  if (standard) return <Sheet name="Активность" {...props} portrait embedded={!hosted && props.embedded} />;
  if (hosted && !independent) {
    return (
      <ActivityContentScope active={props.activityChrome !== false}>{props.children}</ActivityContentScope>
    );
  }
  return <ActivityFrame {...props} />;
}
