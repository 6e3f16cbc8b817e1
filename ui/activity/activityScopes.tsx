import { type ReactNode, useContext } from 'react';
import {
  type ActionRegistry,
  ActivityActionContext,
  ActivityCardLayout,
  ActivityMediaActive,
  PartnerUpdatesContext,
} from './activityContexts';

type Props = { active: boolean; children: ReactNode };

/**
 * For a part of a screen that may be out of sight. While it isn't `active`, the buttons that its children put into the
 * band at the bottom stay hidden, and `usePartnerUpdates` does nothing in them.
 */
export function ActivityActionScope({ active, children }: Props) {
  const actions = useContext(ActivityActionContext);
  const updates = useContext(PartnerUpdatesContext);
  const waiting: ActionRegistry | null = actions && {
    set: (id, registration) => actions.set(id, registration && { ...registration, waits: true }),
  };
  return (
    <ActivityActionContext value={active ? actions : waiting}>
      <PartnerUpdatesContext value={active ? updates : null}>{children}</PartnerUpdatesContext>
    </ActivityActionContext>
  );
}

/** One page of a screen that keeps several pages mounted and shows one of them. */
export function ActivityContentScope({ active, children }: Props) {
  const layout = useContext(ActivityCardLayout);
  return (
    <ActivityMediaActive value={active}>
      <ActivityCardLayout value={active ? layout : null}>
        <ActivityActionScope active={active}>{children}</ActivityActionScope>
      </ActivityCardLayout>
    </ActivityMediaActive>
  );
}
