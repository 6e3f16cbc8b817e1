import { type RefObject, useEffect, useState, useSyncExternalStore } from 'react';
import { type StyleProp, StyleSheet, type TextStyle, type View } from 'react-native';
import { isOffline } from '@/cloud/outbox/outboxItems';
import { VoicePlayerProvider } from '@/media/voice/VoicePlayerProvider';
import { keyboard } from '@/platform/input/keyboard';
import { useTimeZone } from '@/platform/running/useNow';
import { unreadChatCount } from '@/store/dialogue/readMarks';
import { useApp } from '@/store/storeContext';
import { GlassContent } from '@/ui/glass/GlassContent';
import { KeyboardLift } from '@/ui/keyboard/KeyboardLift';
import { Txt } from '@/ui/kit/Txt';
import { useSync } from '@/ui/sync/syncContext';
import { C } from '@/ui/tokens';
import { TelegramDialogueOffer } from './composer/TelegramDialogueOffer';
import { ChatHistory, type ChatHistoryHandle } from './history/ChatHistory';
import { answersSearch, searchQuery } from './history/historyRules';
import { LatestButton } from './history/LatestButton';
import type { History } from './history/useHistory';
import { useReadingOn } from './history/useReadingOn';
import type { MessageRoutes } from './messages/messageRoutes';
import { renderMessage } from './messages/renderMessage';
import { useHeldWhileAway } from './useHeldWhileAway';

type Props = {
  list: RefObject<ChatHistoryHandle | null>;
  /** The view that shows blurred through the glass of the header and the composer. */
  surface: RefObject<View | null>;
  history: History;
  messageRoutes: MessageRoutes;
  active: boolean;
  /** Whether no other screen or sheet of the application covers the dialogue. */
  uncovered: boolean;
  playersActive: boolean;
  voiceEngaged: boolean;
  headerHeight: number;
  composerHeight: number;
  liftInset: number;
};

/** The messages, which lie under the header and the composer, and the button that leads down to the newest one. */
export function HistoryLayer({ list, surface, history, ...props }: Props) {
  const { active, playersActive, messageRoutes, composerHeight, liftInset } = props;
  const { travel, following, shownMessages, arrivedIds, highlightId, highlightLevel, askedScope, newer } =
    history;
  const { state } = useApp();
  const { latestButtonShown, newestInView, historyLift } = useSyncExternalStore(
    following.view.subscribe,
    following.view.get,
  );
  // With `follows`, the list scrolls to its newest end when messages are added. A person who comes there from older
  // messages must not skip the newest page, so `follows` is set only after that page has been drawn.
  const [follows, setFollows] = useState(!newer);
  useEffect(() => setFollows(!newer), [newer]);
  const timeZone = useTimeZone();
  const around = {
    state,
    timeZone,
    shownMessages,
    arrivedIds,
    highlightId,
    highlightLevel,
    active,
    messageRoutes,
  };
  const readsOn = useReadingOn(list, active && props.uncovered && !history.searchText);
  const away = latestButtonShown || (askedScope.anchor !== undefined && newer);
  const unread = active && (away || !newestInView) ? unreadChatCount(state) : 0;
  const rows = useHeldWhileAway(
    <ChatHistory
      ref={list}
      testID="dialogue-messages"
      owner={history.owner}
      active={active}
      messages={shownMessages}
      renderMessage={(message, index) => renderMessage(message, index, around)}
      footer={<TelegramDialogueOffer active={active && !history.searchText && !newer && !askedScope.query} />}
      // If the two have written nothing yet, the dialogue stays blank. Only a search says that it has found nothing.
      empty={
        searchQuery(history.searchText) ? (
          <NothingFound everywhere={answersSearch(state.chatPage, history.searchText)} />
        ) : undefined
      }
      padding={{ sides: 14, top: props.headerHeight + 8, bottom: composerHeight + 12 }}
      follows={follows}
      onReachEdge={travel.pageEdge}
      onScroll={(metrics) => {
        following.scrolled(metrics);
        readsOn();
      }}
      onLayout={following.laidOut}
      onContentSizeChange={following.resized}
      onScrollBeginDrag={(byFinger) => {
        following.letGo();
        if (byFinger) keyboard.dismiss();
      }}
    />,
    active,
  );

  return (
    <>
      <KeyboardLift enabled={historyLift} bottomInset={liftInset} style={StyleSheet.absoluteFill}>
        <GlassContent ref={surface} style={styles.fill}>
          <VoicePlayerProvider
            active={playersActive}
            messages={{ of: history.owner, held: history.visibleMessages }}
          >
            {rows}
          </VoicePlayerProvider>
        </GlassContent>
      </KeyboardLift>
      <KeyboardLift bottomInset={liftInset} pointerEvents="box-none" style={styles.above}>
        <LatestButton
          visible={active && (away || unread > 0) && !history.searchOpen && !props.voiceEngaged}
          unread={unread}
          bottom={composerHeight + 10}
          onPress={travel.goToLatest}
        />
      </KeyboardLift>
    </>
  );
}

type NothingFoundProps = {
  /** Whether the server has searched the whole dialogue. If not, only the messages on this phone were searched. */
  everywhere: boolean;
  /** Given by the inverted list: its content stands on its head, and this style turns the element back. */
  style?: StyleProp<TextStyle>;
};

function NothingFound({ everywhere, style }: NothingFoundProps) {
  const offline = useSync(({ status }) => isOffline(status));
  // The server is still searching, so it is too early to say that there is nothing.
  if (!everywhere && !offline) return null;
  return (
    <Txt aria-live="polite" color={C.muted} style={[styles.nothing, style]}>
      {everywhere
        ? 'Ничего не нашлось.'
        : 'На этом телефоне ничего не нашлось. Поиск продолжится, когда появится связь.'}
    </Txt>
  );
}

const styles = StyleSheet.create({
  nothing: { textAlign: 'center', paddingVertical: 24, paddingHorizontal: 24 },
  fill: { flex: 1 },
  above: { ...StyleSheet.absoluteFill, zIndex: 3 },
});
