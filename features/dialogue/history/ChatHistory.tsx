import {
  type ReactElement,
  type Ref,
  startTransition,
  useEffect,
  useImperativeHandle,
  useRef,
  useState,
} from 'react';
import type { ChatMessage } from '@/domain/records/dialogue';
import { useLatest } from '@/platform/running/useLatest';
import { whenIdle } from '@/platform/running/whenIdle';
import { InvertedList } from '@/platform/views/invertedList';
import type { InvertedListHandle, InvertedListProps, ListMetrics } from '@/platform/views/invertedListTypes';
import { historyIndex, historyScrollY } from './historyRules';
import { createHistoryScrolling, type HistoryEdge } from './historyScrolling';

export type ChatHistoryHandle = {
  scrollToEnd(options?: { animated?: boolean }): void;
  /** @param topInset how far below the top of the list the message comes to stand */
  scrollToMessage(id: string, animated: boolean, topInset: number): void;
  hasReached(id: string): boolean;
};

/** `y` is the distance of the viewport from the oldest end. */
export type HistoryMetrics = { y: number; height: number; content: number };

type Props = Pick<InvertedListProps<ChatMessage>, 'testID' | 'footer' | 'empty' | 'padding' | 'follows'> & {
  ref?: Ref<ChatHistoryHandle>;
  /** The oldest first. */
  messages: readonly ChatMessage[];
  /** Names the person and the part of the dialogue that shows. When it changes, a new list begins. */
  owner: string;
  active: boolean;
  renderMessage(message: ChatMessage, index: number): ReactElement;
  onReachEdge(direction: HistoryEdge): void;
  onScroll(metrics: HistoryMetrics): void;
  onLayout(metrics: HistoryMetrics): void;
  onContentSizeChange(metrics: HistoryMetrics): void;
  onScrollBeginDrag(byFinger: boolean): void;
};

/**
 * How much of the history is drawn, in heights of the viewport. The dialogue opens with little more than fits on the
 * screen, which is quick. Soon after that it draws more, so that the reader can scroll.
 */
const OPENING_WINDOW = 1.6;
const READING_WINDOW = 5;
const OPENED = 500;

/** The messages, with the newest at the bottom. */
export function ChatHistory(props: Props) {
  return <HistoryList key={props.owner} {...props} />;
}

function HistoryList({ ref, messages, active, renderMessage, ...props }: Props) {
  const list = useRef<InvertedListHandle>(null);
  const rows = [...messages].reverse();
  const around = useLatest(() => ({
    list: list.current,
    rows,
    bottom: props.padding.bottom,
    active,
    onReachEdge: props.onReachEdge,
  }));
  const [scrolling] = useState(() => createHistoryScrolling(around));
  useImperativeHandle(ref, () => scrolling, [scrolling]);

  const [reading, setReading] = useState(false);
  useEffect(() => {
    if (!active) return;
    const forget = whenIdle(() => startTransition(() => setReading(true)), OPENED);
    return () => {
      forget();
      startTransition(() => setReading(false));
    };
  }, [active]);

  useEffect(() => scrolling.cancel, [scrolling]);
  useEffect(() => {
    // The next time, the dialogue opens at its newest end.
    if (!active) scrolling.scrollToEnd({ animated: false });
  }, [active, scrolling]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: after new `messages`, the next page may be needed at once
  useEffect(scrolling.checkEdges, [messages, active]);

  const measured = (changes: Partial<ListMetrics>, tell: (metrics: HistoryMetrics) => void) => {
    const { offset, viewport, content } = scrolling.measure(changes);
    tell({ y: historyScrollY(content, viewport, offset), height: viewport, content });
    scrolling.checkEdges();
  };
  return (
    <InvertedList
      ref={list}
      testID={props.testID}
      rows={rows}
      renderRow={(message, row) => renderMessage(message, historyIndex(messages.length, row))}
      footer={props.footer}
      empty={props.empty}
      padding={props.padding}
      follows={props.follows}
      windowSize={reading ? READING_WINDOW : OPENING_WINDOW}
      onScroll={(metrics) => measured(metrics, props.onScroll)}
      onViewport={(viewport) => measured({ viewport }, props.onLayout)}
      onContent={(content) => measured({ content }, props.onContentSizeChange)}
      onDrag={(byFinger) => {
        setReading(true);
        scrolling.cancel();
        props.onScrollBeginDrag(byFinger);
        scrolling.checkEdges();
      }}
    />
  );
}
