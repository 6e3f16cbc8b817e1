import { useEffect, useRef, useState } from 'react';
import { StyleSheet, type TextInput, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { useAccount } from '@/cloud/account/useAccount';
import { createSteady } from '@/domain/base/sameContent';
import { isLowMood } from '@/domain/moods/moodRules';
import { todaysMoods } from '@/domain/moods/todaysMoods';
import type { ChatMessage, ChatPin } from '@/domain/records/dialogue';
import { keyboard } from '@/platform/input/keyboard';
import { outOfReach } from '@/platform/input/keyControl';
import { useNow } from '@/platform/running/useNow';
import { quoteMessage } from '@/store/dialogue/messageQuotes';
import { chatPins } from '@/store/dialogue/pins';
import { useApp } from '@/store/storeContext';
import { GlassTarget, useScreenTop } from '@/ui/glass/glassContexts';
import { DialogueBackground } from '@/ui/icons/DialogueBackground';
import { KeyboardFrame } from '@/ui/keyboard/KeyboardFrame';
import { KeyboardLift } from '@/ui/keyboard/KeyboardLift';
import { useReducedMotion } from '@/ui/motion/MotionProvider';
import { NoticeHost } from '@/ui/noticeHost/NoticeHost';
import { CloudSyncCapsule } from '@/ui/sync/CloudSyncCapsule';
import { READING_WIDTH } from '@/ui/tokens';
import { ChatComposer } from './ChatComposer';
import { ChatHeader, HEADER_ROW } from './ChatHeader';
import { ChatIdentity } from './ChatIdentity';
import { ChatOverlays } from './ChatOverlays';
import { ChatSparkControl } from './composer/ChatSparkControl';
import { useChatKeyboard } from './composer/useChatKeyboard';
import { HistoryLayer } from './HistoryLayer';
import type { ChatHistoryHandle } from './history/ChatHistory';
import { useHistory } from './history/useHistory';
import type { ShellRoutes } from './messages/messageRoutes';
import { useDialogueLayers } from './useDialogueLayers';
import { useDraft, useReplyDraft } from './useDraft';
import { useSending } from './useSending';

export type ChatBodyProps = ShellRoutes & {
  /** Whether the dialogue is the page that shows. */
  active: boolean;
  /** Whether no other screen or sheet of the application covers the dialogue. */
  uncovered?: boolean;
  mascotAllowed?: boolean;
  /** Whether the dialogue has slid in completely. Only then does the mascot fly. */
  mascotReady?: boolean;
  /** The message to scroll to. Without an `id` that is the newest one. */
  dialogueTarget?: { id?: string } | null;
  clearDialogueTarget?: () => void;
  /** Called with whether the list is at its newest messages, even while another screen covers the dialogue. */
  onNewest?: (inView: boolean) => void;
  /** Each time this number grows, the sheet opens in which the person chooses their mood. */
  moodRequest?: number;
  backLabel: string;
  onBack: () => void;
  onAddSpark: () => void;
  /** Opens the dialogue at its newest message, wherever the person is by then. */
  openNewest: () => void;
  setGestureEnabled: (enabled: boolean) => void;
};

/** All of the dialogue inside its frame: the history, the header and the composer over it, and what they open. */
export function ChatBody({ setGestureEnabled, ...props }: ChatBodyProps) {
  const { active, uncovered = true, mascotAllowed = true, mascotReady = false, moodRequest = 0 } = props;
  const { dialogueTarget, clearDialogueTarget, onAddSpark } = props;
  const [draft, setDraft] = useDraft();
  const [replyDraft, setReplyDraft] = useReplyDraft();
  const { state } = useApp();
  const gentle = todaysMoods(state, useNow()).some(isLowMood);
  const { snapshot } = useAccount();
  const hasPartner = Boolean(snapshot?.pair?.connected);
  const reduced = useReducedMotion();
  const { host, keyboard: keys, onLayout } = useChatKeyboard(active);

  const top = useScreenTop();
  const insets = useSafeAreaInsets();
  const closedBottom = Math.max(insets.bottom, 12);
  const liftInset = closedBottom - 8;
  const [headerHeight, setHeaderHeight] = useState(HEADER_ROW + top);
  const [composerHeight, setComposerHeight] = useState(48 + closedBottom);
  const list = useRef<ChatHistoryHandle>(null);
  const surface = useRef<View>(null);
  const input = useRef<TextInput>(null);

  const history = useHistory(list, active, headerHeight, (inView) => props.onNewest?.(inView));
  const { travel, following } = history;
  const jumpTo = (id: string) => travel.jumpTo(id);
  useEffect(() => {
    if (!dialogueTarget || !active || !uncovered) return;
    if (dialogueTarget.id) travel.jumpTo(dialogueTarget.id);
    else {
      travel.reset();
      travel.goToLatest();
    }
    clearDialogueTarget?.();
  }, [dialogueTarget, active, uncovered, travel, clearDialogueTarget]);

  const replyTo = (message: ChatMessage) => {
    setReplyDraft(quoteMessage(state, message));
    requestAnimationFrame(() => input.current?.focus());
  };
  const { visibleMessages } = history;
  const { layers, shown } = useDialogueLayers({
    ...props,
    uncovered,
    moodRequest,
    hasPartner,
    visibleMessages,
    replyTo,
    jumpTo,
  });
  const { messageRoutes } = layers;
  useEffect(() => setGestureEnabled(shown.overlayFree), [shown.overlayFree, setGestureEnabled]);

  const showSent = () => {
    // Ends a search: among its results the sent message would not show, and people would send it again.
    travel.reset();
    following.sent();
  };
  const send = useSending({
    active,
    text: draft,
    quote: replyDraft,
    onSent(typed) {
      showSent();
      setReplyDraft(undefined);
      if (typed) setDraft('');
    },
  });

  const [voiceEngaged, setVoiceEngaged] = useState(false);
  const composerFree = active && shown.overlayFree;
  const busy = history.searchOpen || voiceEngaged || draft !== '' || replyDraft || dialogueTarget;
  const mascotShown = mascotAllowed && !reduced && composerFree && !busy;
  // The mascot flies once each time that the dialogue opens. If the person is busy at that moment, with a search or a
  // draft for instance, it doesn't fly at all.
  const [mascotDocked, setMascotDocked] = useState(false);
  if (mascotDocked && !active) setMascotDocked(false);
  if (!mascotDocked && active && mascotReady && !(mascotShown && uncovered)) setMascotDocked(true);

  const [steadyPins] = useState(createSteady<ChatPin[]>);
  const pins = steadyPins(chatPins(state));
  return (
    <KeyboardFrame
      ref={host}
      testID="dialogue-screen"
      resize={false}
      enabled={active}
      onLayout={onLayout}
      // With the phone on its side, the system's buttons stand beside the dialogue.
      style={{ flex: 1, marginBottom: keys.bottom, paddingLeft: insets.left, paddingRight: insets.right }}
    >
      <DialogueBackground />
      <View {...outOfReach(shown.menuMessage !== undefined)} style={styles.column}>
        {/* The header stands before the messages, though it lies over them: a screen reader reads in this order. */}
        <GlassTarget value={surface}>
          <ChatHeader
            height={headerHeight}
            onHeight={setHeaderHeight}
            blurTarget={surface}
            backLabel={props.backLabel}
            onBack={props.onBack}
            pins={pins}
            selectedPin={history.selectedPin}
            onPin={() => {
              keyboard.dismiss();
              travel.nextPin(pins);
            }}
            searchOpen={history.searchOpen}
            searchText={history.searchText}
            travel={travel}
          >
            <ChatIdentity
              ownPhoto={snapshot?.profile.avatar}
              partnerPhoto={snapshot?.pair?.partner?.avatar}
              hasPartner={hasPartner}
              onSelf={() => messageRoutes.chooseMood()}
              onPartner={() => layers.show({ partnerMood: true })}
              onInvite={messageRoutes.invitePair}
            />
          </ChatHeader>
        </GlassTarget>
        <HistoryLayer
          list={list}
          surface={surface}
          history={history}
          messageRoutes={messageRoutes}
          active={active}
          uncovered={uncovered}
          playersActive={composerFree && !voiceEngaged}
          voiceEngaged={voiceEngaged}
          headerHeight={headerHeight}
          composerHeight={composerHeight}
          liftInset={liftInset}
        />
        <GlassTarget value={surface}>
          <View testID="dialogue-notices" style={[styles.notices, { top: headerHeight + 8 }]}>
            {active && <CloudSyncCapsule />}
          </View>
          <KeyboardLift bottomInset={liftInset} pointerEvents="box-none" style={styles.noticeHost}>
            <NoticeHost active={active} priority={10} bottom={composerHeight + 8} />
          </KeyboardLift>
          <ChatComposer
            input={input}
            active={active}
            free={composerFree}
            gentle={gentle}
            text={draft}
            onText={setDraft}
            quote={replyDraft}
            onQuote={jumpTo}
            onCancelReply={() => setReplyDraft(undefined)}
            send={send}
            onAttach={() => layers.show({ attachments: true })}
            voiceEngaged={voiceEngaged}
            onEngagedChange={setVoiceEngaged}
            height={composerHeight}
            onHeight={setComposerHeight}
            closedBottom={closedBottom}
            liftInset={liftInset}
            blurTarget={surface}
            sparkControl={
              <ChatSparkControl
                showMascot={mascotShown && !mascotDocked}
                dockReady={mascotReady && uncovered}
                onDocked={() => setMascotDocked(true)}
                onPress={() => {
                  keyboard.dismiss();
                  onAddSpark();
                }}
              />
            }
          />
        </GlassTarget>
      </View>
      <ChatOverlays
        layers={layers}
        shown={shown}
        send={send}
        onForwarded={showSent}
        openNewest={props.openNewest}
        onAddSpark={onAddSpark}
      />
    </KeyboardFrame>
  );
}

const styles = StyleSheet.create({
  column: { flex: 1, width: '100%', maxWidth: READING_WIDTH, alignSelf: 'center' },
  notices: {
    position: 'absolute',
    left: 24,
    right: 24,
    zIndex: 3,
    alignItems: 'center',
    pointerEvents: 'box-none',
  },
  noticeHost: { ...StyleSheet.absoluteFill, zIndex: 10 },
});
