import { useContext } from 'react';
import { Image, StyleSheet, View } from 'react-native';
import type { OnboardingCelebrationProps } from '@/features/onboarding/contract/pageProps';
import { onboardingProgress } from '@/features/onboarding/contract/steps';
import { CelebrationConfetti } from '@/ui/icons/CelebrationConfetti';
import { mascotArt } from '@/ui/icons/mascotArt';
import { Txt } from '@/ui/kit/Txt';
import { C, GROWTH } from '@/ui/tokens';
import { BrowserBackActive, useBrowserBack } from '@/ui/viewport/useBrowserBack';
import { FooterNotice } from './FooterNotice';
import { OnboardingButton } from './OnboardingButton';
import { OnboardingProgressHeader } from './OnboardingProgressHeader';
import { RegistrationFrame } from './RegistrationFrame';

/** The page after the last question. It welcomes the person and leads on to the sign-up. */
export function OnboardingCelebration({ onContinue, onBack, signedIn, problem }: OnboardingCelebrationProps) {
  useBrowserBack(true, onBack);
  // False while the page is still coming in. The confetti starts after that.
  const active = useContext(BrowserBackActive);
  return (
    <RegistrationFrame
      topGap={24}
      header={<OnboardingProgressHeader step={onboardingProgress('celebration')} onBack={onBack} />}
      effects={<CelebrationConfetti active={active} />}
      footer={
        <>
          {problem && <FooterNotice>{problem}</FooterNotice>}
          <OnboardingButton title={signedIn ? 'Продолжить' : 'Создать аккаунт'} onPress={onContinue} />
        </>
      }
    >
      <View style={styles.greeting}>
        <View aria-hidden style={styles.band}>
          <Image source={mascotArt.welcome} resizeMode="contain" fadeDuration={0} style={styles.mascot} />
        </View>
        <Txt size={15} color={C.muted} style={styles.centred}>
          Добро пожаловать!
        </Txt>
        <Txt
          role="heading"
          size={30}
          weight="serif"
          maxFontSizeMultiplier={GROWTH.heading}
          style={[styles.centred, styles.heading]}
        >
          Здесь всё для вас двоих
        </Txt>
        <Txt size={15} color={C.muted} style={styles.centred}>
          Лучшие практики от психологов, откровенные вопросы, игры и идеи для свиданий.
        </Txt>
      </View>
    </RegistrationFrame>
  );
}

const styles = StyleSheet.create({
  centred: { textAlign: 'center' },
  greeting: { flexGrow: 1, justifyContent: 'center' },
  // The picture has empty edges, so it may be higher than this band.
  band: { height: 210, alignItems: 'center', justifyContent: 'center', pointerEvents: 'none' },
  mascot: { width: '101%', maxWidth: 320, height: undefined, aspectRatio: 1 },
  heading: { marginTop: 6, marginBottom: 12, lineHeight: 38 },
});
