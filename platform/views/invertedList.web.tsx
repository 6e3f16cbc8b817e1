import { type CSSProperties, useImperativeHandle, useLayoutEffect, useRef, useState } from 'react';
import { useLatest } from '@/platform/running/useLatest';
import { FIRST_ROWS, type InvertedListProps } from './invertedListTypes';
import { carriedRange, type RowRange } from './rowPlaces';
import { createRowScroller } from './rowScroller';

// React Native Web's own `FlatList` can't keep the rows in view where they are: it knows each row by its index, and
// forgets where the row lies when a newer one changes that index.
export function InvertedList<Row extends { id: string }>({ ref, ...props }: InvertedListProps<Row>) {
  const { rows, renderRow, padding } = props;
  const [drawn, setDrawn] = useState({ rows, range: { first: 0, last: FIRST_ROWS - 1 } });
  if (drawn.rows !== rows) setDrawn({ rows, range: carriedRange(drawn.range, drawn.rows, rows) });
  const { range } = drawn;

  const element = useRef<HTMLDivElement>(null);
  const scroller = useRef<ReturnType<typeof createRowScroller>>(null);
  // A range that was worked out for other rows means nothing for these.
  const draw = (next: RowRange) => setDrawn((now) => (now.rows === rows ? { rows, range: next } : now));
  const around = useLatest(() => ({ ...props, range, draw }));
  useLayoutEffect(() => {
    if (!element.current) return;
    scroller.current = createRowScroller(element.current, around);
    return scroller.current.stop;
  }, [around]);
  useImperativeHandle(ref, () => ({
    scrollToOffset: (offset, animated) => scroller.current?.scrollToOffset(offset, animated),
    topOf: (index) => scroller.current?.topOf(index) ?? { offset: 0, exact: false },
  }));
  useLayoutEffect(() => scroller.current?.rowsDrawn());

  const column = { position: 'absolute', left: padding.sides, right: padding.sides } as const;
  return (
    <div ref={element} data-testid={props.testID} style={styles.scroller}>
      <div style={styles.content}>
        <div style={column}>
          {rows
            .slice(range.first, range.last + 1)
            .map((row, place) => (
              <div key={row.id} data-row={row.id} style={styles.row}>
                {renderRow(row, range.first + place)}
              </div>
            ))
            .reverse()}
        </div>
        <div style={{ ...column, ...styles.footer, bottom: padding.bottom }}>
          {rows.length === 0 && props.empty}
          {props.footer}
        </div>
      </div>
    </div>
  );
}

const styles = {
  scroller: {
    position: 'absolute',
    inset: 0,
    display: 'flex',
    flexDirection: 'column-reverse',
    overflow: 'hidden auto',
    overflowAnchor: 'none',
    overscrollBehavior: 'contain',
    scrollbarWidth: 'none',
    outline: 'none',
    // Gives the list a layer of its own. Without one, all that lies behind the rows is painted again as they scroll.
    willChange: 'scroll-position',
    // The browser scrolls only up and down. Sideways, a finger or a mouse moves a single row.
    touchAction: 'pan-y',
    userSelect: 'none',
  },
  content: { position: 'relative', flexShrink: 0, overflow: 'clip' },
  // Each row is painted once, and is only moved when others come and go. The margin lets a swiped row
  // reach the edge of the screen.
  row: {
    display: 'flex',
    flexDirection: 'column',
    contain: 'content',
    overflowClipMargin: '64px',
    willChange: 'transform',
  },
  footer: { display: 'flex', flexDirection: 'column' },
} satisfies Record<string, CSSProperties>;
