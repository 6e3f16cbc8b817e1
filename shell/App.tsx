/*
 * Nests the providers that the application shares and puts the screens innermost. The error
 * boundary is outermost, so a provider that can't be drawn ends in its message too. The account
 * provider sits above the font check and starts without waiting for it, while `AppBootstrap` and
 * `NotificationPrompt` mount later. `loadPairedParts` is handed down as a function, so the account
 * decides when to load what a pair needs.
 */
import { StatusBar } from 'expo-status-bar';
import { AccountProvider } from '@/cloud/account/AccountProvider';
import { AccountTextGenderProvider } from '@/cloud/account/AccountTextGenderProvider';
import { NotificationPrompt } from '@/features/onboarding/profile/NotificationPrompt';
import { KeyboardTracker } from '@/platform/input/keyboardHeight';
import { useFaces } from '@/platform/screen/useFaces';
import { LoadingOverlay } from '@/ui/brand/LoadingOverlay';
import { faces, firstFaces } from '@/ui/faces';
import { FontScaleProvider } from '@/ui/kit/FontScaleProvider';
import { MotionProvider } from '@/ui/motion/MotionProvider';
import { NoticeProvider } from '@/ui/noticeHost/NoticeProvider';
import { GestureRoot } from '@/ui/sheet/GestureRoot';
import { AppBootstrap } from './AppBootstrap';
import { AppErrorBoundary } from './AppErrorBoundary';
import { AppSafeAreaProvider } from './AppSafeAreaProvider';
import { loadPairedParts } from './pairedParts';

export function App() {
  // `coming` and `drawable` steer different things: the first keeps the cover up, the second lets
  // the screens mount. If the account provider depended on `drawable` too, loading the account
  // would begin only after the fonts.
  const { drawable, coming } = useFaces(faces, firstFaces);
  return (
    <AppErrorBoundary>
      <StatusBar style="light" />
      <GestureRoot>
        <FontScaleProvider>
          <KeyboardTracker>
            <MotionProvider>
              <AppSafeAreaProvider>
                {/* While the fonts are coming, this only covers its children, and the account is loaded already. */}
                <LoadingOverlay visible={coming} startup>
                  <NoticeProvider>
                    <AccountProvider loadPairedCloud={loadPairedParts}>
                      <AccountTextGenderProvider>
                        {drawable && (
                          <>
                            <AppBootstrap />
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
        </FontScaleProvider>
      </GestureRoot>
    </AppErrorBoundary>
  );
}
