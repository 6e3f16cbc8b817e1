import { useFonts } from 'expo-font';
import { StatusBar } from 'expo-status-bar';
import { AccountProvider } from '@/cloud/account/AccountProvider';
import { AccountTextGenderProvider } from '@/cloud/account/AccountTextGenderProvider';
import { NotificationPrompt } from '@/features/onboarding/profile/NotificationPrompt';
import { KeyboardTracker } from '@/platform/keyboardHeight';
import { takesLateFonts } from '@/platform/lateFonts';
import { LoadingOverlay } from '@/ui/brand/LoadingOverlay';
import { faces } from '@/ui/faces';
import { MotionProvider } from '@/ui/motion/MotionProvider';
import { NoticeProvider } from '@/ui/noticeHost/NoticeProvider';
import { GestureRoot } from '@/ui/sheet/GestureRoot';
import { AppBootstrap } from './AppBootstrap';
import { AppErrorBoundary } from './AppErrorBoundary';
import { AppSafeAreaProvider } from './AppSafeAreaProvider';
import { Experience } from './experience/Experience';

const mainScreen = () => <Experience />;

export function App() {
  const [loaded, failed] = useFonts(faces);
  const loading = !loaded && !failed;
  return (
    <AppErrorBoundary>
      <StatusBar style="light" />
      <GestureRoot>
        <KeyboardTracker>
          <MotionProvider>
            <AppSafeAreaProvider>
              {/* It only covers: the account is loaded meanwhile. */}
              <LoadingOverlay visible={loading} startup>
                <NoticeProvider>
                  <AccountProvider>
                    <AccountTextGenderProvider>
                      {(takesLateFonts || !loading) && (
                        <>
                          <AppBootstrap render={mainScreen} />
                          <NotificationPrompt />
                        </>
                      )}
                    </AccountTextGenderProvider>
                  </AccountProvider>
                </NoticeProvider>
              </LoadingOverlay>
            </AppSafeAreaProvider>
          </MotionProvider>
        </KeyboardTracker>
      </GestureRoot>
    </AppErrorBoundary>
  );
}
