import { AdultContentConsentSheet } from '@/features/activities/answers/AdultContentConsentSheet';
import type { CardNavigation } from '@/ui/activity/cardNavigation';

type Props = {
  onClose: () => void;
  /** These three have no effect: content for adults can only be allowed in the profile, and not here. */
  onAllow?: () => void;
  onDecline?: () => void;
  controls?: CardNavigation;
};

/** Stands in the place of an adult card that this person may not see. */
export function SparkAdultConsent({ onClose }: Props) {
  return <AdultContentConsentSheet onClose={onClose} />;
}
