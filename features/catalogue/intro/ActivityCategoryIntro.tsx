/*
 * Shows a sheet with a heading that can be pulled down, a scrolling text and one button. The panel
 * enters once its height has been measured: the height is stored first, then the motion starts.
 * The button, the backdrop, the accessibility escape, browser back, the window's own close
 * requests and a long or fast drag all end in `leave`, which starts the exit and hands it
 * `onStart`. The shared `height` ties the panel to `useIntroDrag`, which turns the finger's
 * distance into progress of the same motion.
 */
import { useContext } from 'react';
import { ScrollView, StyleSheet, useWindowDimensions, View } from 'react-native';
import { GestureDetector } from 'react-native-gesture-handler';
import { useSharedValue } from 'react-native-reanimated';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { useGenderText } from '@/cloud/account/useGenderText';
import { RUBY_ANSWERS, RUBY_MESSAGE } from '@/domain/rewards/rubies';
import { useLatest } from '@/platform/running/useLatest';
import { useNow } from '@/platform/running/useNow';
import { isActivityBonusPaid } from '@/store/rewards/activityBonus';
import { useApp } from '@/store/storeContext';
import { RubyIcon } from '@/ui/icons/RubyIcon';
import { Button } from '@/ui/kit/Button';
import { Row } from '@/ui/kit/Row';
import { Txt } from '@/ui/kit/Txt';
import { useModalMotion } from '@/ui/motion/useModalMotion';
import { NoticeHost } from '@/ui/noticeHost/NoticeHost';
import { NoticeDepth } from '@/ui/notices/noticeContext';
import { SheetPanel } from '@/ui/sheet/SheetPanel';
import { SheetWindow } from '@/ui/sheet/SheetWindow';
import { sheetGeometry } from '@/ui/sheet/sheetGeometry';
import { C, GROWTH } from '@/ui/tokens';
import { useBlockingPresentation } from '@/ui/viewport/presentationGate';
import { BrowserBackDepth, useBrowserBack } from '@/ui/viewport/useBrowserBack';
import { useIntroDrag } from './useIntroDrag';

/**
 * Of all values of `category`, just 'dates' makes a difference here: it hides the line about
 * rubies for answered cards.
 */
type Props = {
  /** Empty for the daily intro. */
  category: string;
  /**
   * In 'daily' mode the reward for the first message takes the place of the explanation of the
   * cards, and the heading and the button's title change with it.
   */
  mode?: 'category' | 'daily';
  /** Called when the intro has left the screen, however the person closed it. The parent has to unmount it then. */
  onStart: () => void;
  /** `title` and `onClose` have no effect: the headings are fixed texts, and closing calls `onStart`. */
  title?: string;
  onClose?: () => void;
};

/**
 * Explains how the cards work, and for what the pair gets rubies. It opens in a window of its own, above the screen
 * that mounts it.
 */
export function ActivityCategoryIntro({ category, mode = 'category', onStart }: Props) {
  const window = useWindowDimensions();
  const insets = useSafeAreaInsets();
  // Leaves 16 points free below the top inset. A window 800 high with an inset of 50 gives 734.
  // The floor of 250 takes over on low windows: 300 high with the same inset would give 234, so
  // 250 is used.
  const maxHeight = Math.max(250, window.height - insets.top - 16);
  // `maxHeight` stands after the spread so that it wins over a value of the same name from
  // `sheetGeometry`.
  const geometry = { ...sheetGeometry({ full: false, portrait: false, window, insets }), maxHeight };

  // One motion object serves the panel, the drag and the button, so `closing` stops the gesture,
  // disables the button and deactivates the notices together.
  const motion = useModalMotion(true, true, false, 'sheet');
  const start = useLatest(onStart);
  const leave = useLatest(() => motion.exit(start));
  // Starts at the window's height because the panel hasn't been measured yet. The drag divides by
  // this value: with a measured height of 400, a pull of 100 leaves the progress at 0.75.
  const height = useSharedValue(window.height);
  const drag = useIntroDrag(motion, height, leave);
  useBlockingPresentation(true);
  useBrowserBack(true, leave, useContext(BrowserBackDepth) + 1);

  // The notices get a priority of 100 plus the surrounding depth, so an intro opened at depth 2
  // uses 102. The host is inactive as soon as closing begins.
  const noticeDepth = useContext(NoticeDepth);
  const notices = (
    <View style={styles.notices}>
      <NoticeHost active={!motion.closing} priority={100 + noticeDepth} gap={8} />
    </View>
  );

  const worded = useGenderText();
  const daily = mode === 'daily';
  // Changes the wording of the reward, not its amount: once today's bonus is paid, the text says
  // that the rubies have been received.
  const isBonusPaid = isActivityBonusPaid(useApp().state, useNow());
  // Serves twice, as the visible heading and as the dialog's accessibility label, so both stay the
  // same in either mode.
  const heading = daily ? '5 минут в день для укрепления отношений' : 'Выбирай карточки под настроение';
  return (
    <SheetWindow
      embedded={false}
      upright={false}
      resize={false}
      ownFrame={false}
      onShow={() => {}}
      requestClose={leave}
      onPutAway={() => {
        // `leave` comes first, so that `hurry` is called on an exit that already knows whom to
        // tell when it is done.
        leave();
        motion.hurry();
      }}
    >
      <View role="dialog" aria-modal aria-label={heading} onAccessibilityEscape={leave} style={styles.root}>
        <SheetPanel
          full={false}
          embedded={false}
          fromBelow
          geometry={geometry}
          motion={motion}
          height={height}
          onHeight={(measured) => {
            // The height has to be stored before the entrance starts, or a drag begun early would
            // be measured against the window's height.
            height.set(measured);
            motion.enter();
          }}
          above={notices}
          backdropLabel="Закрыть вступление"
          onBackdropPress={leave}
        >
          <GestureDetector gesture={drag}>
            <View testID="intro-head" collapsable={false} style={styles.head}>
              <View style={styles.handle} />
              <Txt
                role="heading"
                size={26}
                weight="serif"
                maxFontSizeMultiplier={GROWTH.panel}
                style={styles.heading}
              >
                {heading}
              </Txt>
            </View>
          </GestureDetector>
          <ScrollView style={styles.texts} contentContainerStyle={styles.lines}>
            {daily ? (
              <Reward amount={RUBY_MESSAGE} reason="за первое сообщение партнёру за день" />
            ) : (
              <Txt size={15}>
                {worded(
                  'На вопросы вы отвечаете оба. Ответы откроются, когда каждый напишет свой. Если попадётся действие – выполняешь только ты.',
                )}
              </Txt>
            )}
            {category !== 'dates' && (
              <Reward
                amount={RUBY_ANSWERS}
                reason={
                  isBonusPaid
                    ? 'раз в день за 3 карточки. Сегодняшние рубины уже у вас'
                    : 'раз в день, когда кто-то из вас ответит на 3 карточки'
                }
              />
            )}
          </ScrollView>
          <Button
            prominent
            title={daily ? 'Хорошо' : 'Показать'}
            disabled={motion.closing}
            onPress={leave}
            style={[styles.button, { marginBottom: geometry.bandBottom }]}
          />
        </SheetPanel>
      </View>
    </SheetWindow>
  );
}

/**
 * One line of the form "+amount, ruby, reason". The caller supplies the finished reason, so this
 * component knows nothing of the mode or of the bonus.
 */
function Reward({ amount, reason }: { amount: number; reason: string }) {
  return (
    <Row style={styles.reward}>
      <Txt size={17} weight="semi" style={styles.amount}>{`+${amount}`}</Txt>
      <RubyIcon size={20} />
      <Txt color={C.muted} style={styles.reason}>
        {reason}
      </Txt>
    </Row>
  );
}

/**
 * `texts` takes no more than its content needs but may shrink, so on a low window the texts scroll
 * while heading and button keep their place. `notices` fills the space above the panel, and
 * 'box-none' lets touches beside a notice pass through it.
 */
const styles = StyleSheet.create({
  root: { flex: 1, width: '100%', alignItems: 'center', justifyContent: 'flex-end' },
  notices: { flex: 1, alignSelf: 'stretch', minHeight: 100, pointerEvents: 'box-none' },
  head: { paddingHorizontal: 24, paddingBottom: 14 },
  handle: {
    alignSelf: 'center',
    width: 36,
    height: 4,
    marginVertical: 12,
    borderRadius: 2,
    backgroundColor: C.muted,
    opacity: 0.5,
  },
  heading: { marginTop: 4, lineHeight: 33 },
  texts: { flexGrow: 0, flexShrink: 1 },
  lines: { gap: 14, paddingHorizontal: 24 },
  reward: { gap: 5 },
  amount: { fontVariant: ['tabular-nums'] },
  reason: { flex: 1, marginLeft: 6 },
  button: { marginTop: 24, marginHorizontal: 24 },
});
