import { useRef, useState, useSyncExternalStore } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { useSharedValue } from 'react-native-reanimated';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { experienceScreen } from '@/cloud/analytics/experienceScreen';
import { useAnalyticsScreen } from '@/cloud/analytics/useAnalyticsScreen';
import { useSavedNoteDrafts } from '@/features/space/notes/drafts/useSavedNoteDrafts';
import { useWishDraftRemoval } from '@/features/space/wishes/useWishDraftRemoval';
import { GameCatalogueSurface, gameCatalogueColors } from '@/host/gameCatalogue';
import { OpenDialogueMessage } from '@/host/openDialogueMessage';
import { OpenSavedMoment } from '@/host/openSavedMoment';
import { ChatMotionHost } from '@/shell/navigation/ChatMotionHost';
import { ChatOpenEdge } from '@/shell/navigation/ChatOpenEdge';
import { ChatPredecessor } from '@/shell/navigation/ChatPredecessor';
import { FloatingNavigation } from '@/shell/navigation/FloatingNavigation';
import { NAV_BOTTOM } from '@/shell/navigation/tabs';
import { useDialogueUnread } from '@/shell/navigation/useDialogueUnread';
import { NotificationBridge } from '@/shell/reminders/NotificationBridge';
import { FloatingSparkMascot } from '@/shell/series/FloatingSparkMascot';
import { useApp } from '@/store/storeContext';
import { usePartnerUpdates } from '@/ui/activity/activityWatches';
import { GlassBackdrop } from '@/ui/glass/GlassBackdrop';
import { GlassContent } from '@/ui/glass/GlassContent';
import { GlassTarget, ScreenTopInset } from '@/ui/glass/glassContexts';
import { NavigationScene } from '@/ui/motion/NavigationScene';
import { CloudSyncCapsule } from '@/ui/sync/CloudSyncCapsule';
import { C } from '@/ui/tokens';
import { useBrowserBack } from '@/ui/viewport/useBrowserBack';
import { useWebStatusSurface } from '@/ui/viewport/useWebStatusSurface';
import { DialoguePage } from './DialoguePage';
import { MainHeader } from './MainHeader';
import { MainPages } from './MainPages';
import { dialogueUncovered, overlayOpen, presentationBusy, shownTab } from './mainScreen';
import { Overlays } from './Overlays';
import { useMainScreen } from './useMainScreen';

/** The one main screen: three tabs, the dialogue that comes in over them, and all that opens above. */
export function Experience() {
  const { activityPoints } = useApp().state;
  const { screen, routing, mascot, view, firstSteps, keyboardVisible, promptSeen } = useMainScreen();
  const { mascotDismissed, atTop } = useSyncExternalStore(mascot.subscribe, mascot.view);
  const { width } = useWindowDimensions();
  const insets = useSafeAreaInsets();

  const [sceneWidth, setSceneWidth] = useState(width);
  const dialogueOffset = useSharedValue(-width);
  const backdrop = useRef<View>(null);
  const surface = useRef<View>(null);

  const shown = shownTab(view);
  const inDialogue = view.tab === 'chat';
  const uncovered = dialogueUncovered(view);
  const unread = useDialogueUnread(uncovered);
  usePartnerUpdates(uncovered);
  useSavedNoteDrafts();
  useWishDraftRemoval();
  useAnalyticsScreen(experienceScreen(view), !view.edgeSwiping);
  useBrowserBack(view.tab !== 'games', screen.goBack);
  const background = shown === 'play' ? gameCatalogueColors.background : C.paper;
  useWebStatusSurface(true, inDialogue ? C.paper : background, 0);

  const touches = { pointerEvents: inDialogue ? 'none' : 'auto' } as const;
  const layer = { offset: dialogueOffset, active: inDialogue, width: sceneWidth };
  const navBottom = Math.max(NAV_BOTTOM, insets.bottom - 14);
  return (
    <OpenDialogueMessage value={routing.openContentDialogue}>
      <OpenSavedMoment value={routing.openSavedMoment}>
        <ScreenTopInset value={insets.top}>
          <GameCatalogueSurface value={shown === 'play'}>
            <NotificationBridge onOpen={routing.openNotificationTarget} />
            <ChatMotionHost width={sceneWidth} offset={dialogueOffset}>
              <NavigationScene style={styles.scene}>
                <GlassTarget value={backdrop}>
                  <ChatPredecessor
                    {...layer}
                    aria-hidden={inDialogue || undefined}
                    onLayout={({ nativeEvent }) => setSceneWidth(nativeEvent.layout.width)}
                    onTouchStart={({ nativeEvent }) => mascot.touch(shown, nativeEvent)}
                    onTouchMove={({ nativeEvent }) => mascot.move(nativeEvent)}
                    onTouchEnd={mascot.release}
                    onTouchCancel={mascot.release}
                    style={[styles.fill, touches, { backgroundColor: background }]}
                  >
                    <GlassContent ref={surface} style={styles.fill}>
                      <GlassBackdrop ref={backdrop} />
                      <MainPages
                        screen={screen}
                        routing={routing}
                        view={view}
                        firstSteps={firstSteps}
                        scrolled={mascot.scrolled}
                      />
                    </GlassContent>
                    <GlassTarget value={surface}>
                      <MainHeader
                        rubies={activityPoints}
                        blurTarget={surface}
                        onDialogue={screen.openDialogue}
                        onPoints={() => screen.change({ points: true })}
                        onFavorites={shown === 'space' ? undefined : () => screen.change({ favorites: true })}
                        onProfile={() => screen.change({ profile: true })}
                      />
                    </GlassTarget>
                  </ChatPredecessor>

                  {!keyboardVisible && (
                    <View
                      aria-hidden={inDialogue || undefined}
                      style={[styles.navigation, { bottom: navBottom }]}
                    >
                      <ChatPredecessor {...layer} style={[styles.bar, touches]}>
                        <FloatingNavigation
                          value={shown}
                          onChange={screen.selectTab}
                          blurTarget={surface}
                          chatUnread={unread}
                        />
                      </ChatPredecessor>
                    </View>
                  )}

                  <View style={[styles.dialogue, { display: inDialogue ? 'flex' : 'none' }]}>
                    {view.visitedTabs.includes('chat') && (
                      <DialoguePage
                        screen={screen}
                        routing={routing}
                        view={view}
                        offset={dialogueOffset}
                        mascotAllowed={!mascotDismissed && !keyboardVisible && !presentationBusy(view)}
                      />
                    )}
                  </View>
                  <ChatOpenEdge
                    enabled={!inDialogue && !overlayOpen(view)}
                    width={sceneWidth}
                    onOpen={screen.pullDialogue}
                    onCancel={screen.letDialogueGo}
                    onCommit={screen.keepDialogue}
                  />
                  <FloatingSparkMascot
                    visible={!inDialogue && !keyboardVisible && !overlayOpen(view) && promptSeen}
                    collapsed={mascotDismissed || !atTop[shown]}
                    showCaption={!inDialogue && !view.sparkOpened}
                    bottom={navBottom + 72}
                    onPress={() => routing.openBrowse('spark')}
                    onDismiss={mascot.dismiss}
                  />
                  {!inDialogue && (
                    <View style={[styles.notices, { top: insets.top + 70 }]}>
                      <CloudSyncCapsule />
                    </View>
                  )}
                  <Overlays screen={screen} routing={routing} view={view} />
                </GlassTarget>
              </NavigationScene>
            </ChatMotionHost>
          </GameCatalogueSurface>
        </ScreenTopInset>
      </OpenSavedMoment>
    </OpenDialogueMessage>
  );
}

const styles = StyleSheet.create({
  scene: { overflow: 'hidden', backgroundColor: C.paper },
  fill: { flex: 1 },
  navigation: {
    position: 'absolute',
    left: 18,
    right: 18,
    zIndex: 10,
    alignItems: 'center',
    pointerEvents: 'box-none',
  },
  bar: { width: '100%', maxWidth: 400 },
  dialogue: { ...StyleSheet.absoluteFill, zIndex: 20 },
  notices: {
    position: 'absolute',
    left: 24,
    right: 24,
    zIndex: 15,
    alignItems: 'center',
    pointerEvents: 'box-none',
  },
});
