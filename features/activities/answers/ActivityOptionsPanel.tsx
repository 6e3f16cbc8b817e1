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
  /** Under what scrolls: a field, buttons, a hint. */
  footer?: ReactNode;
  /** Nothing but the footer shows. It stays where it is, so that a field in it keeps the keyboard. */
  footerOnly?: boolean;
  /** What the caller needs of the band for other things. */
  extraHeight?: number;
  compactProgress?: boolean;
  /** In rows that wrap, or else in one column. */
  grid?: boolean;
  label?: string;
  role?: Role;
};

/** How far the options run on under the footer. */
const OVERLAP = 20;
const PADDING = 6;
/** Less than this isn't worth scrolling for. */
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
  // The band rides on the keyboard: all of it would lie over the question that is being answered.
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
          {/* The band leaves room for long answers. Above all of it, a notice would lie on the card. */}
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
