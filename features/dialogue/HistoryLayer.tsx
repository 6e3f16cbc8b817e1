import { type RefObject, useEffect, useState, useSyncExternalStore } from 'react';
import { type StyleProp, StyleSheet, type TextStyle, type View } from 'react-native';
import { isOffline } from '@/cloud/outbox/outboxItems';
import { VoicePlayerProvider } from '@/media/voice/VoicePlayerProvider';
import { keyboard } from '@/platform/input/keyboard';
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
  /** What the glass above it shows blurred. */
  surface: RefObject<View | null>;
  history: History;
  messageRoutes: MessageRoutes;
  active: boolean;
  /** Nothing of the shell lies over it. */
  uncovered: boolean;
  playersActive: boolean;
  voiceEngaged: boolean;
  headerHeight: number;
  composerHeight: number;
  liftInset: number;
};

/** The messages under the header and the composer, with the way down from among them. */
export function HistoryLayer({ list, surface, history, ...props }: Props) {
  const { active, playersActive, messageRoutes, composerHeight, liftInset } = props;
  const { travel, following, shownMessages, arrivedIds, highlightId, highlightLevel, askedScope, newer } =
    history;
  const { state } = useApp();
  const { latestButtonShown, newestInView, historyLift } = useSyncExternalStore(
    following.view.subscribe,
    following.view.get,
  );
  // When the reader of an older stretch gets to the newest end, its last page must not be scrolled past.
  const [follows, setFollows] = useState(!newer);
  useEffect(() => setFollows(!newer), [newer]);
  const around = {
    state,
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
      // A talk that has not begun stays blank.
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
  /** The server has searched all that the two have written, and not only the phone what it holds. */
  everywhere: boolean;
  /** From the inverted list, which turns this element the right way up again. */
  style?: StyleProp<TextStyle>;
};

function NothingFound({ everywhere, style }: NothingFoundProps) {
  const offline = useSync(({ status }) => isOffline(status));
  // The answer is on its way.
  if (!everywhere && !offline) return null;
  return (
    <Txt aria-live="polite" color={C.muted} style={[styles.nothing, style]}>
      {everywhere
        ? 'Такого вы друг другу ещё не писали.'
        : 'На этом телефоне ничего не нашлось. Поиск продолжится, когда появится связь.'}
    </Txt>
  );
}

const styles = StyleSheet.create({
  nothing: { textAlign: 'center', paddingVertical: 24, paddingHorizontal: 24 },
  fill: { flex: 1 },
  above: { ...StyleSheet.absoluteFill, zIndex: 3 },
});
