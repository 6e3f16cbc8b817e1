import { type ReactNode, useContext } from 'react';
import {
  ActivityActionContext,
  ActivityCardLayout,
  ActivityMediaActive,
  PartnerUpdatesContext,
} from './activityContexts';

type Props = { active: boolean; children: ReactNode };

/** While inactive, what is inside neither puts buttons into the band nor watches the partner. */
export function ActivityActionScope({ active, children }: Props) {
  const actions = useContext(ActivityActionContext);
  const updates = useContext(PartnerUpdatesContext);
  return (
    <ActivityActionContext value={active ? actions : null}>
      <PartnerUpdatesContext value={active ? updates : null}>{children}</PartnerUpdatesContext>
    </ActivityActionContext>
  );
}

/** One page of a host that keeps several and shows one. */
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
