import { useContext, useEffect } from 'react';
import { StyleSheet, View } from 'react-native';
import { useAccount } from '@/cloud/account/useAccount';
import { clearLeftMedia } from '@/cloud/media/deviceMedia';
import { takeLostReturnNotice } from '@/cloud/signIn/deviceSignIn';
import { takeTelegramLaunchNotice } from '@/cloud/signIn/deviceTelegramLaunch';
import { askDeviceZone } from '@/domain/base/localTime';
import { CloudOnboardingFlow } from '@/features/onboarding/CloudOnboardingFlow';
import { fetchLaterScripts } from '@/platform/build/laterFiles';
import { whenIdle } from '@/platform/running/whenIdle';
import { storage } from '@/platform/storage/storage';
import { LoadingOverlay } from '@/ui/brand/LoadingOverlay';
import { NoticeContext } from '@/ui/notices/noticeContext';
import { C } from '@/ui/tokens';
import { removeLocalArchive } from './localArchive';
import { usePairedApp } from './usePairedApp';

/** Milliseconds after the start. What isn't urgent, such as removing old files, waits until then. */
const SETTLED = 20_000;
const cover = <LoadingOverlay visible startup />;

/** Leads a person to the main screen: by way of the onboarding, as long as that isn't finished. */
export function AppBootstrap() {
  const { restoring, session, snapshot, remote } = useAccount();
  const notices = useContext(NoticeContext)?.queue;
  const seed = snapshot?.state;

  useEffect(() => {
    if (restoring || !notices) return;
    const text = takeTelegramLaunchNotice() || takeLostReturnNotice();
    if (text) notices.push(text, { key: 'sign-in', duration: 10_000, kind: 'error' });
  }, [restoring, notices]);
  // With an account the main screen is needed at once. For everybody else it is prefetched during the onboarding.
  const signedIn = session !== undefined;
  const PairedApp = usePairedApp(signedIn);
  useEffect(() => {
    if (!signedIn && !restoring) fetchLaterScripts();
  }, [signedIn, restoring]);
  useEffect(() => {
    removeLocalArchive(storage).catch(() => {});
    const settled = new Promise<void>((resolve) => whenIdle(resolve, SETTLED));
    clearLeftMedia(settled).catch(() => {});
    void settled.then(askDeviceZone);
  }, []);

  return (
    <View style={styles.page}>
      <CloudOnboardingFlow>
        {session && seed && remote && PairedApp ? (
          <PairedApp
            key={[session.user.id, remote.pairId, remote.person].join(':')}
            remote={remote}
            seed={seed}
          />
        ) : (
          cover
        )}
      </CloudOnboardingFlow>
    </View>
  );
}

const styles = StyleSheet.create({ page: { flex: 1, backgroundColor: C.paper } });
