import { type ReactNode, useContext, useState } from 'react';
import { type Role, ScrollView, StyleSheet, View } from 'react-native';
import { ActivityMediaActive } from '@/ui/activity/activityContexts';
import { ScrollEdge } from '@/ui/glass/ScrollEdge';
import { useTyping } from '@/ui/keyboard/useTyping';
import { NoticeHost } from '@/ui/noticeHost/NoticeHost';
import { NoticeDepth } from '@/ui/notices/noticeContext';
import { BrowserBackActive } from '@/ui/viewport/useBrowserBack';
import { LEAST_ANSWER_SPACE, useActivityAnswerSpace } from './useActivityAnswerSpace';

type Props = {
  children?: ReactNode;
  /** Stands below the options and doesn't scroll with them: a field, buttons or a hint. */
  footer?: ReactNode;
  /** Hides the options. The footer stays mounted, so that the keyboard stays open for a field in it. */
  footerOnly?: boolean;
  /** How much of the height under the card the parent needs for other things. */
  extraHeight?: number;
  compactProgress?: boolean;
  /** Whether the options stand in rows that wrap, or else in one column. */
  grid?: boolean;
  label?: string;
  role?: Role;
};

/** How far the scrolling options reach under the footer, where they fade out. */
const OVERLAP = 20;
const PADDING = 6;
/** If less than this is hidden, no fading edge says that there is more to scroll to. */
const SLACK = 2;

/** The options under a card. They take the room that there is, and scroll where that isn't enough. */
export function ActivityOptionsPanel({
  children,
  footer,
  footerOnly = false,
  extraHeight = 0,
  compactProgress = false,
  grid = true,
  label,
  role,
}: Props) {
  const noticeDepth = useContext(NoticeDepth);
  const isCurrent = useContext(ActivityMediaActive);
  const isReached = useContext(BrowserBackActive);
  const space = useActivityAnswerSpace(compactProgress);
  // While somebody types, this panel stands on top of the keyboard. With the options, it would cover the question.
  const typing = useTyping();
  const onlyFooter = footerOnly || (typing && Boolean(footer));
  const [footerHeight, setFooterHeight] = useState(48);
  const [optionsHeight, setOptionsHeight] = useState(0);
  const [contentHeight, setContentHeight] = useState(0);
  const [visibleHeight, setVisibleHeight] = useState(0);
  const [offset, setOffset] = useState(0);

  const overlap = footer ? OVERLAP : 0;
  const height = Math.max(LEAST_ANSWER_SPACE, space - extraHeight - (footer ? footerHeight : 0) + overlap);
  const beyond = contentHeight - visibleHeight;
  const shownHeight = Math.min(height, optionsHeight + PADDING + overlap) - overlap;
  return (
    <View>
      {!onlyFooter && (
        <>
          <View style={{ height, marginBottom: -overlap }}>
            <ScrollView
              testID="activity-options"
              role={role}
              aria-label={label}
              nestedScrollEnabled
              keyboardShouldPersistTaps="handled"
              scrollEventThrottle={16}
              onLayout={(event) => {
                setVisibleHeight(event.nativeEvent.layout.height);
              }}
              onContentSizeChange={(_, content) => setContentHeight(content)}
              onScroll={(event) => setOffset(event.nativeEvent.contentOffset.y)}
              contentContainerStyle={[styles.content, { paddingBottom: PADDING + overlap }]}
            >
              <View
                onLayout={(event) => setOptionsHeight(event.nativeEvent.layout.height)}
                style={[styles.options, grid && styles.grid]}
              >
                {children}
              </View>
            </ScrollView>
            {beyond > SLACK && offset > SLACK && <ScrollEdge soft edge="top" height={14} />}
            {beyond > SLACK && offset < beyond - SLACK && (
              <ScrollEdge soft edge="bottom" height={footer ? 36 : 14} />
            )}
          </View>
          {/* Notices stand right above the options, however few there are. Any higher, they would lie on the card. */}
          <NoticeHost
            active={isCurrent && isReached}
            sides={0}
            priority={100 + noticeDepth}
            bottom={(footer ? footerHeight : 0) + shownHeight + 8}
          />
        </>
      )}
      {footer ? (
        <View onLayout={(event) => setFooterHeight(event.nativeEvent.layout.height)} style={styles.footer}>
          {footer}
        </View>
      ) : null}
    </View>
  );
}

const styles = StyleSheet.create({
  content: { flexGrow: 1, justifyContent: 'flex-end', paddingTop: PADDING },
  options: { gap: 6 },
  grid: { flexDirection: 'row', flexWrap: 'wrap', justifyContent: 'center' },
  footer: { zIndex: 1 },
});
