import { useEffect, useRef, useState, useSyncExternalStore } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { useSharedValue } from 'react-native-reanimated';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { experienceScreen } from '@/cloud/analytics/experienceScreen';
import { useAnalyticsScreen } from '@/cloud/analytics/useAnalyticsScreen';
import { SwipeBack } from '@/features/dialogue/SwipeBack';
import { gameCatalogueColors } from '@/host/gameCatalogue';
import { OpenDialogueMessage } from '@/host/openDialogueMessage';
import { keyboard, watchKeyboard } from '@/platform/keyboard';
import { ChatMotionHost } from '@/shell/navigation/ChatMotionHost';
import { ChatOpenEdge } from '@/shell/navigation/ChatOpenEdge';
import { ChatPredecessor } from '@/shell/navigation/ChatPredecessor';
import { FloatingNavigation } from '@/shell/navigation/FloatingNavigation';
import { NAV_BOTTOM } from '@/shell/navigation/tabs';
import { useDialogueUnread } from '@/shell/navigation/useDialogueUnread';
import { useApp } from '@/store/storeContext';
import { usePartnerUpdates } from '@/ui/activity/activityWatches';
import { GlassBackdrop } from '@/ui/glass/GlassBackdrop';
import { GlassContent } from '@/ui/glass/GlassContent';
import { GlassTarget, ScreenTopInset } from '@/ui/glass/glassContexts';
import { NavigationScene } from '@/ui/motion/NavigationScene';
import { ScreenTransition } from '@/ui/motion/ScreenTransition';
import { CloudSyncCapsule } from '@/ui/sync/CloudSyncCapsule';
import { C } from '@/ui/tokens';
import { useBrowserBack } from '@/ui/viewport/useBrowserBack';
import { useWebStatusSurface } from '@/ui/viewport/useWebStatusSurface';
import { DialogueBar } from './DialogueBar';
import { MainHeader } from './MainHeader';
import { ActivitiesPage, DialoguePage, GamesPage, SpacePage } from './MainPages';
import { createMainScreen, dialogueUncovered, overlayOpen, shownTab } from './mainScreen';
import { Overlays } from './Overlays';

const pages = { games: <ActivitiesPage />, play: <GamesPage />, space: <SpacePage /> };

/** The one main screen: three tabs, the dialogue that comes in over them, and all that opens above. */
export function Experience() {
  const { state } = useApp();
  const { width } = useWindowDimensions();
  const insets = useSafeAreaInsets();
  const [screen] = useState(() => createMainScreen(keyboard.dismiss));
  const view = useSyncExternalStore(screen.subscribe, screen.view);
  const [typing, setTyping] = useState(false);
  useEffect(() => watchKeyboard(setTyping), []);

  const [sceneWidth, setSceneWidth] = useState(width);
  const offset = useSharedValue(-width);
  const backdrop = useRef<View>(null);
  const surface = useRef<View>(null);

  const shown = shownTab(view);
  const inDialogue = view.tab === 'chat';
  const uncovered = dialogueUncovered(view);
  const unread = useDialogueUnread(uncovered);
  usePartnerUpdates(uncovered);
  useAnalyticsScreen(experienceScreen(view), !view.edgeSwiping);
  useBrowserBack(view.tab !== 'games', screen.goBack);
  const background = shown === 'play' ? gameCatalogueColors.background : C.paper;
  useWebStatusSurface(true, inDialogue ? C.paper : background, 0);

  const touches = { pointerEvents: inDialogue ? 'none' : 'auto' } as const;
  const layer = { offset, active: inDialogue, width: sceneWidth };
  return (
    <OpenDialogueMessage value={screen.openContentDialogue}>
      <ScreenTopInset value={insets.top}>
        <ChatMotionHost width={sceneWidth} offset={offset}>
          <NavigationScene style={styles.scene}>
            <GlassTarget value={backdrop}>
              <ChatPredecessor
                {...layer}
                aria-hidden={inDialogue || undefined}
                onLayout={({ nativeEvent }) => setSceneWidth(nativeEvent.layout.width)}
                style={[styles.fill, touches, { backgroundColor: background }]}
              >
                <GlassContent ref={surface} style={styles.fill}>
                  <GlassBackdrop ref={backdrop} />
                  {(['games', 'play', 'space'] as const).map((id) => (
                    <ScreenTransition key={id} active={id === shown}>
                      {id === 'play' && <View style={styles.games} />}
                      {view.visited.includes(id) && pages[id]}
                    </ScreenTransition>
                  ))}
                </GlassContent>
                <GlassTarget value={surface}>
                  <MainHeader
                    rubies={state.activityPoints}
                    blurTarget={surface}
                    onDialogue={() => screen.selectTab('chat')}
                    onPoints={() => screen.open('points')}
                    onFavorites={shown === 'space' ? undefined : () => screen.open('favorites')}
                    onProfile={() => screen.open('profile')}
                  />
                </GlassTarget>
              </ChatPredecessor>

              {!typing && (
                <View
                  aria-hidden={inDialogue || undefined}
                  style={[styles.navigation, { bottom: Math.max(NAV_BOTTOM, insets.bottom - 14) }]}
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
                {view.visited.includes('chat') && (
                  <SwipeBack
                    active={inDialogue}
                    offset={offset}
                    backRequest={view.backRequest}
                    onBack={screen.finishChatBack}
                    onPresentationReady={screen.setDialoguePresented}
                  >
                    <DialogueBar previousTab={view.previousTab} onBack={screen.leaveChat} />
                    <DialoguePage />
                  </SwipeBack>
                )}
              </View>
              <ChatOpenEdge
                enabled={!inDialogue && !overlayOpen(view)}
                width={sceneWidth}
                onOpen={screen.pullDialogue}
                onCancel={screen.letDialogueGo}
                onCommit={screen.keepDialogue}
              />
              {!inDialogue && (
                <View style={[styles.notices, { top: insets.top + 70 }]}>
                  <CloudSyncCapsule />
                </View>
              )}
              <Overlays screen={screen} view={view} />
            </GlassTarget>
          </NavigationScene>
        </ChatMotionHost>
      </ScreenTopInset>
    </OpenDialogueMessage>
  );
}

const styles = StyleSheet.create({
  scene: { overflow: 'hidden', backgroundColor: C.paper },
  fill: { flex: 1 },
  games: { ...StyleSheet.absoluteFill, backgroundColor: gameCatalogueColors.background },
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
