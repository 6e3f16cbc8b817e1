import { AdultContentConsentSheet } from '@/features/activities/answers/AdultContentConsentSheet';
import type { CardNavigation } from '@/ui/activity/cardNavigation';

type Props = {
  onClose: () => void;
  /** The sheet only closes, so these three are not used: 18+ is allowed in the profile alone. */
  onAllow?: () => void;
  onDecline?: () => void;
  controls?: CardNavigation;
};

/** Stands in the place of an adult card that this person may not see. */
export function SparkAdultConsent({ onClose }: Props) {
  return <AdultContentConsentSheet onClose={onClose} />;
}
