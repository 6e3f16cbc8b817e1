import {
  type ReactNode,
  type Ref,
  useContext,
  useId,
  useImperativeHandle,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import { StyleSheet, type Text, View } from 'react-native';
import Animated from 'react-native-reanimated';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { useGenderText } from '@/cloud/account/useGenderText';
import { useCatalogue } from '@/host/state/useCatalogue';
import {
  ActivityCardLayout,
  ActivityHeaderFallback,
  ActivityInteractionLocked,
  ActivityMediaActive,
  ActivityNavigation,
  ActivitySwipeHint,
} from '@/ui/activity/activityContexts';
import type { CardPreview } from '@/ui/activity/cardNavigation';
import { activityCardInk, stackColor } from '@/ui/activity/cardPalettes';
import { activityStackFrame, STACK_FOOTER_HEIGHT, stackCardSize } from '@/ui/activity/cardStack';
import { useAtHand } from '@/ui/activity/useAtHand';
import { useActivityViewport, useWebKeyboard } from '@/ui/viewport/activityViewport';
import { ActivityCardBackdrop } from './ActivityCardBackdrop';
import { ActivityDeck, type DeckCommands } from './ActivityDeck';
import { ActivityPeekMascot, type PeekHandle } from './ActivityPeekMascot';
import { ActivityPortalFace, type PortalFaceProps } from './ActivityPortalFace';
import { CardMetaLine, SeriesBar } from './CardMeta';
import { cardLabel, cardPalette, readProgress } from './cardCaption';
import { ActivityCardCategory, ActivityCardKind } from './cardContexts';
import type { CardDirection } from './cardSwipe';
import { DealtCard } from './DealtCard';
import { SwipeFooter } from './SwipeFooter';
import { useCardReading } from './useCardReading';
import { useRisen } from './useRisen';

export type ActivityPromptCardProps = Pick<
  PortalFaceProps,
  | 'title'
  | 'description'
  | 'literal'
  | 'eyebrow'
  | 'matched'
  | 'titleFontLimit'
  | 'textAlign'
  | 'verticalAlign'
> & {
  /** The title of a collection or of a category, or the key of a palette. */
  category?: string;
  /** "Свидание" and "Сценарий" give the card colours of their own. With "Игра", no hint shows how to swipe. */
  kindLabel?: string;
  /** "3 / 7" or "3 из 7" */
  progress?: string;
  /** False lets the sheet around the card scroll. */
  fit?: boolean;
  showFooter?: boolean;
  hideCategory?: boolean;
  /** Leaves out the line above the card that names its category and step. */
  compactProgress?: boolean;
  swipeEnabled?: boolean;
  dragOnly?: boolean;
  /** Shown between the card and the line above that names its category, such as a score. */
  progressFooter?: ReactNode;
  deckCommands?: Ref<DeckCommands>;
  /** For a card that changes without a swipe: every new key plays the animation of a card being laid down. */
  dealKey?: string;
  /** Shown under the card. */
  cardAccessory?: ReactNode;
  /** At the bottom of the face, in place of the arrows. */
  cardFooter?: ReactNode;
  /** Such as "20 мин · 18+". Not shown at present. */
  categoryDetail?: string;
  /** Has no effect at present. */
  compact?: boolean;
};

/** In an `ActivityFrame`, this label is the title in the header, and not a line above the card. */
const DAILY_LABEL = 'Шаг к близости';

const OWN_FOOTER_HEIGHT = 74;
/** A card's text always ends at least this far above the card's footer. */
const FACE_MARGIN = 24;

/**
 * The card on which every question, task, step and turn is shown, together with the neighbouring cards that
 * `ActivityNavigation` names.
 */
export function ActivityPromptCard(props: ActivityPromptCardProps) {
  const { title, progress, titleFontLimit, cardFooter, progressFooter, cardAccessory, deckCommands } = props;
  const { fit = true, showFooter = true, compactProgress = false } = props;
  const navigation = useContext(ActivityNavigation);
  const hint = useContext(ActivitySwipeHint);
  const isCurrent = useContext(ActivityMediaActive);
  const locked = useContext(ActivityInteractionLocked);
  const active = isCurrent && !locked;
  const { canPrevious = false, canNext = false, previousPreview, nextPreview } = navigation ?? {};

  const catalogue = useCatalogue();
  const categoryAround = useContext(ActivityCardCategory);
  const kindAround = useContext(ActivityCardKind);
  const category = props.category ?? categoryAround;
  const kind = props.kindLabel ?? kindAround;
  const label = useGenderText()(cardLabel(catalogue, category));
  const inHeader = useHeaderLabel(label, isCurrent);
  const showsLabel = !props.hideCategory && !inHeader && !navigation?.collectionTitle;

  const { step, count } = readProgress(progress ?? navigation?.progress);
  const ownSeries = (progress || compactProgress) && count > 1 ? { index: step - 1, count } : undefined;
  const series = navigation?.hideSeries ? undefined : (navigation?.series ?? ownSeries);

  const stackIndex = navigation?.stackPosition ?? step - 1;
  const palette = cardPalette(catalogue, category, kind);
  const color = stackColor(stackIndex, palette);
  const paletteOf = (preview: CardPreview) =>
    cardPalette(catalogue, preview.category ?? category, preview.kindLabel);

  const tellsToSwipe =
    showFooter && (kind ?? category) !== 'Игра' && navigation && !hint?.seen && navigation.showHint !== false;
  const frame = useCardFrame(fit);
  const line = compactProgress ? 22 : frame.metaHeight;
  const space = compactProgress ? 36 : frame.peekSpace;
  const risen = useRisen(frame, space, compactProgress ? 0 : line);
  const face = {
    ...frame.card,
    footerHeight: cardFooter ? OWN_FOOTER_HEIGHT : tellsToSwipe ? STACK_FOOTER_HEIGHT : 0,
    titleFontLimit,
  };
  const neighbour = (preview: CardPreview | undefined, side: CardDirection, layer: 'shape' | 'text') =>
    preview && (
      <ActivityCardBackdrop
        {...face}
        preview={preview}
        layer={layer}
        stackColor={stackColor(stackIndex + side, paletteOf(preview))}
      />
    );

  const [overflows, setOverflows] = useState(false);
  const atHand = useAtHand('finger');
  /** Whether a browser's keyboard is open. */
  const typing = useWebKeyboard();
  const mascot = useRef<PeekHandle>(null);
  const deck = useRef<DeckCommands>(null);
  const go = (direction: CardDirection) => deck.current?.go(direction);
  useImperativeHandle(deckCommands, () => ({ go }));
  const navigate = (direction: CardDirection) => {
    if (!active || !navigation) return;
    hint?.markSeen();
    if (direction === 1) navigation.next?.();
    else navigation.previous?.();
  };
  // Two cards in a row may have the same text, so the key includes the card's place in the stack.
  const contentKey = [title, props.category, progress, stackIndex].join('|');
  const swipes = active && props.swipeEnabled !== false && !props.dragOnly;
  const page = useRef<View>(null);
  const words = useRef<Text>(null);
  const actions = useCardReading({
    page,
    title: words,
    contentKey,
    isCurrent,
    canPrevious: swipes && canPrevious,
    canNext: swipes && canNext,
    go,
  });
  return (
    <View ref={page} testID="activity-prompt-card" style={{ height: frame.height }}>
      <Animated.View style={[styles.meta, { height: line }, risen.above]}>
        {!compactProgress && (
          <CardMetaLine
            label={showsLabel ? label : undefined}
            progress={count > 1 && !navigation?.series ? { step, count } : undefined}
          />
        )}
        {series && <SeriesBar series={series} />}
      </Animated.View>
      {progressFooter ? <View style={styles.progressFooter}>{progressFooter}</View> : null}
      <Animated.View
        testID="activity-cards"
        style={[styles.column, { width: face.width, marginTop: space }, risen.cards]}
      >
        <ActivityDeck
          commands={deck}
          height={face.height}
          active={active}
          scrollable={overflows || !fit}
          swipeEnabled={props.swipeEnabled !== false && !locked}
          dragOnly={props.dragOnly}
          contentKey={contentKey}
          stackIndex={stackIndex}
          stackCategory={palette}
          canPrevious={canPrevious}
          previous={neighbour(previousPreview, -1, 'shape')}
          previousText={neighbour(previousPreview, -1, 'text')}
          canNext={canNext}
          next={neighbour(nextPreview, 1, 'shape')}
          nextText={neighbour(nextPreview, 1, 'text')}
          nextCount={navigation ? navigation.nextCount : Math.max(0, count - step)}
          nextCategory={nextPreview && paletteOf(nextPreview)}
          nextColors={navigation?.nextStackPreviews?.map(
            (preview, place) => preview && stackColor(stackIndex + place + 1, paletteOf(preview)),
          )}
          onDragStart={() => {
            mascot.current?.retreat();
            atHand.begin();
          }}
          onDragEnd={atHand.end}
          onNavigate={navigate}
        >
          {/* Where a score stands above the card, there is no mascot, since it would peek out right there. */}
          <ActivityPeekMascot
            ref={mascot}
            active={active}
            visible={!hint?.seen && !progressFooter && !typing}
            width={face.width}
          />
          <DealtCard dealKey={props.dealKey}>
            <ActivityPortalFace
              {...face}
              footerHeight={Math.max(face.footerHeight, risen.covered - FACE_MARGIN)}
              title={title}
              titleRef={words}
              actions={actions}
              description={props.description}
              literal={props.literal}
              eyebrow={props.eyebrow}
              matched={props.matched}
              textAlign={props.textAlign}
              verticalAlign={props.verticalAlign}
              active={active}
              stackColor={color}
              onScrollableChange={setOverflows}
            />
          </DealtCard>
          {cardFooter ? (
            <View style={styles.cardFooter}>{cardFooter}</View>
          ) : (
            tellsToSwipe && (
              <SwipeFooter
                color={activityCardInk(color).muted}
                active={active}
                canPrevious={canPrevious}
                canNext={canNext}
                onGo={go}
              />
            )
          )}
        </ActivityDeck>
        {cardAccessory ? <View style={styles.accessory}>{cardAccessory}</View> : null}
      </Animated.View>
    </View>
  );
}

/** The sizes of the card and of what stands around it. Also tells the sheet around the card whether it may scroll. */
function useCardFrame(fit: boolean) {
  const { setFit, responseBandHeight } = useContext(ActivityCardLayout) ?? {};
  const { width, height } = useActivityViewport();
  const insets = useSafeAreaInsets();
  const frame = cardFrame(width, height, insets.top, insets.bottom, responseBandHeight);
  const id = useId();
  useLayoutEffect(() => {
    setFit?.(id, fit);
    return () => setFit?.(id, null);
  }, [setFit, id, fit]);
  return frame;
}

/**
 * A function of its own, so that the React Compiler keeps its result between renders. With a new object each time, all
 * neighbouring cards would be drawn again.
 */
function cardFrame(width: number, ...room: [height: number, top: number, bottom: number, band?: number]) {
  const frame = activityStackFrame(width, ...room);
  return { ...frame, card: stackCardSize(width, frame) };
}

/**
 * Whether the label belongs in the header of the activity's frame, and not above the card. If so, this hook puts it
 * there while the card is the current one.
 */
function useHeaderLabel(label: string, isCurrent: boolean): boolean {
  const setFallback = useContext(ActivityHeaderFallback);
  const inHeader = label === DAILY_LABEL && setFallback !== null;
  useLayoutEffect(() => {
    if (!inHeader || !isCurrent) return;
    setFallback(label);
    return () => setFallback(null);
  }, [inHeader, isCurrent, setFallback, label]);
  return inHeader;
}

const styles = StyleSheet.create({
  meta: { paddingHorizontal: 3 },
  progressFooter: { position: 'absolute', top: 22, left: 3, right: 3 },
  column: { alignSelf: 'center' },
  cardFooter: { position: 'absolute', left: 22, right: 22, bottom: 14 },
  accessory: { marginTop: 18, marginHorizontal: 22 },
});
