import type { OnboardingQuestionsProps } from '@/features/onboarding/contract/pageProps';
import { BirthdayQuestion } from './questions/BirthdayQuestion';
import { FeaturesPage } from './questions/FeaturesPage';
import { PhotoQuestion } from './questions/PhotoQuestion';
import { ProfileQuestion } from './questions/ProfileQuestion';

/** The steps on which a new person answers questions about themselves, and the pairing step after them. */
export function OnboardingQuestionsScreen(props: OnboardingQuestionsProps) {
  switch (props.step) {
    case 'profile':
      return <ProfileQuestion {...props} />;
    case 'photo':
      return <PhotoQuestion {...props} />;
    case 'birthday':
      return <BirthdayQuestion {...props} />;
    case 'features':
      return <FeaturesPage {...props} />;
    case 'pair':
      return props.pairScreen;
    default:
      return null;
  }
}
