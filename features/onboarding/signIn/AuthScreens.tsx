import { useState } from 'react';
import { StyleSheet } from 'react-native';
import Animated, { useAnimatedStyle } from 'react-native-reanimated';
import type { AuthScreensProps } from '@/features/onboarding/contract/pageProps';
import { BackButton, OnboardingProgressHeader } from '@/features/onboarding/pages/OnboardingProgressHeader';
import { RegistrationFrame } from '@/features/onboarding/pages/RegistrationFrame';
import { LoadingOverlay } from '@/ui/brand/LoadingOverlay';
import { Row } from '@/ui/kit/Row';
import { useBrowserBack } from '@/ui/viewport/useBrowserBack';
import { AuthPageBody } from './AuthPageBody';
import { AuthPageFooter } from './AuthPageFooter';
import { useAuthPages } from './useAuthPages';

/** The least height of the fields with their title: the same on all pages, so that the titles stay in one place. */
const HEIGHT = 330;

/** The pages on which somebody signs in or creates an account: with Telegram, with Google or by email. */
export function AuthScreens(props: AuthScreensProps) {
  const { progress, notice, onToggle, onTelegramSession } = props;
  const auth = useAuthPages(props);
  const { busy, back, changing, opacity } = auth;
  useBrowserBack(true, back);
  const [messageHeight, setMessageHeight] = useState(0);
  const fade = useAnimatedStyle(() => ({ opacity: opacity.get() }));
  const part = [fade, changing && styles.untouchable];
  const isStep = progress !== undefined;

  return (
    <LoadingOverlay visible={busy}>
      <RegistrationFrame
        bottom
        header={
          isStep ? <OnboardingProgressHeader step={progress} onBack={back} /> : <Header onBack={back} />
        }
        minTop={isStep ? 16 : 18}
        topGap={30}
        scrollKey={auth.shown}
        footer={
          <Animated.View style={part}>
            <AuthPageFooter
              auth={auth}
              notice={notice}
              onToggle={onToggle}
              onMessageHeight={setMessageHeight}
            />
          </Animated.View>
        }
      >
        <Animated.View style={[styles.content, part]}>
          <AuthPageBody
            auth={auth}
            onTelegramSession={onTelegramSession}
            // A message makes the footer higher. The body gets lower by as much, so that the fields don't move.
            minHeight={HEIGHT - messageHeight}
          />
        </Animated.View>
      </RegistrationFrame>
    </LoadingOverlay>
  );
}

function Header({ onBack }: { onBack: () => void }) {
  return (
    <Row>
      <BackButton onPress={onBack} />
    </Row>
  );
}

const styles = StyleSheet.create({
  content: { flexGrow: 1, justifyContent: 'flex-end' },
  untouchable: { pointerEvents: 'none' },
});
