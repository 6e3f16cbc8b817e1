/*
 * Draws the top bar of the dialogue and keeps no state of its own: what it shows comes in through
 * props, and presses and typing go out through callbacks. It reports its measured height with
 * `onHeight` and gets it back as `height`, from which the blurred background is sized. `shownPin`
 * picks one message out of the pinned ones, and without a result that row is left out. Opening the
 * search adds a field below the row, so the bar grows and reports a new height.
 */
import type { ReactNode, RefObject } from 'react';
import { StyleSheet, View } from 'react-native';
import { useGenderText } from '@/cloud/account/useGenderText';
import type { ChatPin } from '@/domain/records/dialogue';
import { GlassPressable } from '@/ui/glass/GlassPressable';
import { useScreenTop } from '@/ui/glass/glassContexts';
import { ScrollChrome } from '@/ui/glass/ScrollChrome';
import { headerScrollEdgeHeight } from '@/ui/glass/scrollEdges';
import { Icon } from '@/ui/icons/Icon';
import { CircleButton } from '@/ui/kit/CircleButton';
import { GlassInput, inputStyle } from '@/ui/kit/GlassInput';
import { Txt } from '@/ui/kit/Txt';
import { C } from '@/ui/tokens';
import { readFirst } from '@/ui/viewport/readFirst';
import { CHAT_IDENTITY_SIZE, CHAT_IDENTITY_TOUCH_SIZE } from './ChatIdentity';
import { type HistoryTravel, shownPin } from './history/historyTravel';

/**
 * A minimum, not a fixed height: the row grows if its content needs more.
 */
export const HEADER_ROW = 62;

type Props = {
  /**
   * The height last reported through `onHeight`. It sizes the background and not the bar, which is
   * as high as its content.
   */
  height: number;
  onHeight: (height: number) => void;
  blurTarget: RefObject<View | null>;
  backLabel: string;
  onBack: () => void;
  pins: readonly ChatPin[];
  /**
   * Handed to `shownPin` together with the list, which decides what is shown if this is missing.
   */
  selectedPin?: string;
  onPin: () => void;
  searchOpen: boolean;
  searchText: string;
  /**
   * The two steps of the search that the bar can start: opening or closing it, and looking for a
   * text.
   */
  travel: Pick<HistoryTravel, 'toggleSearch' | 'searchFor'>;
  /** What stands between the two round buttons. */
  children: ReactNode;
};

/**
 * Shared by the buttons on both sides. Their size is that of the avatars in `ChatIdentity`, so
 * everything in the row has the same height.
 */
const round = { size: CHAT_IDENTITY_SIZE, touchSize: CHAT_IDENTITY_TOUCH_SIZE, background: 'transparent' };

/**
 * A line break and all white space after it become one separator, so empty lines leave no trace:
 * "Milk\n\n  Bread" turns into "Milk · Bread".
 */
const inOneLine = (text: string) => text.split(/\n\s*/).join(' · ');

/** The bar over the messages: the back button, the partners with their moods, the pinned message and the search. */
export function ChatHeader(props: Props) {
  const { height, onHeight, pins, searchOpen, travel } = props;
  const top = useScreenTop();
  const pin = shownPin(pins, props.selectedPin);
  // With a single pinned message, neither the label nor the row gives a number.
  const several = pins.length > 1;
  const worded = useGenderText();
  // `authored` has to be the beginning of `text`, because its length decides where the rest
  // starts. That beginning alone is worded for the reader, and the rest is added unchanged. The
  // cut uses the length before the wording, since "хотел(а)" has 8 characters and "хотел" 5. A pin
  // without `authored` keeps its whole text as it was written.
  const { text = '', authored = '' } = pin ?? {};
  // The search field is mounted when the search opens and removed when it closes, so `autoFocus`
  // takes effect at each opening.
  return (
    <View
      testID="dialogue-header"
      // While the dialogue is hidden, a browser reports a height of 0.
      onLayout={({ nativeEvent: { layout } }) => layout.height > 0 && onHeight(layout.height)}
      style={[styles.header, { paddingTop: top }]}
    >
      <ScrollChrome
        soft
        testID="dialogue-top-blur"
        height={headerScrollEdgeHeight(height)}
        blurTarget={props.blurTarget}
        contentStyle={styles.controls}
      >
        <View style={styles.row}>
          <CircleButton {...round} icon="arrow-left" label={props.backLabel} onPress={props.onBack} />
          {props.children}
          <CircleButton
            {...round}
            icon={searchOpen ? 'x' : 'search'}
            label={searchOpen ? 'Закрыть поиск' : 'Поиск в чате'}
            onPress={travel.toggleSearch}
          />
        </View>
        {pin && (
          <GlassPressable
            role="button"
            glassTone="control"
            aria-label={`Перейти к закреплённому сообщению${several ? `. Всего ${pins.length}` : ''}`}
            onPress={props.onPin}
            style={styles.pins}
          >
            <Icon name="pin" size={14} color={C.sageDark} />
            <Txt size={12} lines={1} style={styles.pinText}>
              {inOneLine(worded(authored) + text.slice(authored.length))}
            </Txt>
            {several && (
              <View style={styles.count}>
                <Txt size={10} weight="semi" color={C.sageDark}>{`${pins.length}`}</Txt>
              </View>
            )}
            <Icon name="chevron-down" size={14} color={C.muted} />
          </GlassPressable>
        )}
        {searchOpen && (
          <GlassInput
            autoFocus
            aria-label="Поиск по переписке"
            placeholder="Найти в переписке"
            returnKeyType="search"
            value={props.searchText}
            onChangeText={travel.searchFor}
            style={[inputStyle, styles.search]}
          />
        )}
      </ScrollChrome>
    </View>
  );
}

/**
 * The radii are half of the minimum heights, 22 of 44 and 10 of 20, which gives round ends. The
 * side padding of `count` lets the circle widen into a pill when the number has more digits.
 */
const styles = StyleSheet.create({
  header: { ...readFirst, position: 'absolute', top: 0, right: 0, zIndex: 2 },
  controls: { paddingHorizontal: 14 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 8, minHeight: HEADER_ROW },
  pins: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    minHeight: 44,
    marginBottom: 6,
    paddingHorizontal: 14,
    borderRadius: 22,
  },
  pinText: { flex: 1 },
  count: {
    minWidth: 20,
    minHeight: 20,
    paddingHorizontal: 5,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 10,
    backgroundColor: C.orangeLight,
  },
  search: { marginBottom: 6 },
});
