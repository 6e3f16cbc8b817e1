/*
 * Puts the cards of an activity into a full `Sheet` with a header, a menu and the pages that the
 * menu leads to. `layer` says what lies over the cards: nothing, the menu, the feedback page or
 * the share sheet. A chosen row first lets `ActionMenu` fade out, which clears `layer`, and only
 * then runs its action, which may set the next layer. The active person, the title and the text
 * form `commentKey`, which is handed to the hooks that hold the layer and the comment.
 */
import { useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useSafeAreaInsets } from 'react-native-safe-area-context';
import { useGenderText } from '@/cloud/account/useGenderText';
import { isAdultActivity } from '@/domain/activities/adultSubjects';
import { otherPerson } from '@/domain/pair/persons';
import type { FavoriteActivity } from '@/domain/records/preferences';
import { useCatalogue } from '@/host/state/useCatalogue';
import { ShareSheet } from '@/media/sharing/ShareSheet';
import type { SharePayload } from '@/media/sharing/sharePayload';
import { keyboard } from '@/platform/input/keyboard';
import { usePlace } from '@/platform/views/coveringWindows';
import { isActivityFavorite } from '@/store/favourites';
import { useApp } from '@/store/storeContext';
import {
  ActivityHeaderFallback,
  ActivityNavigation,
  ActivitySwipeHint,
} from '@/ui/activity/activityContexts';
import type { CardNavigation } from '@/ui/activity/cardNavigation';
import { CircleButton } from '@/ui/kit/CircleButton';
import { Sheet, type SheetProps } from '@/ui/sheet/Sheet';
import type { SheetCloseHandle } from '@/ui/sheet/useSheetClose';
import { ActionMenu, type ActionMenuHandle, type ActionMenuItem } from './ActionMenu';
import { ActivityCardFontProvider } from './ActivityCardFontProvider';
import { ActivityFavoriteButton, favoriteLabel } from './ActivityFavoriteButton';
import { FeedbackPage } from './FeedbackPage';
import { FrameTitle } from './FrameTitle';
import { feedbackScreenOf, feedbackSource } from './feedbackSource';
import { useFeedback } from './useFeedback';
import { useSwipeHint } from './useSwipeHint';

export type ActivityFrameProps = Omit<SheetProps, 'visible' | 'full' | 'activityChrome'> & {
  /** The stack of cards inside: the functions that move through it, and the place of the card that shows. */
  navigation?: CardNavigation | null;
  /** The texts of the activity: «Поделиться» shares them, and a feedback comment is stored with the title. */
  materialTitle?: string;
  materialText?: string | null;
  favorite?: FavoriteActivity | null;
  /** Marks content for adults that isn't in the catalogue, such as a card that was made for the pair. */
  adult?: boolean;
  /** The menu offers only feedback: the activity can't be shared or saved as a favourite. */
  feedbackOnly?: boolean;
  headerTitle?: string | null;
  /** Shows the title in the header large and on the left, instead of small and in the middle. */
  headerTitleLeading?: boolean;
};

/** What is open over the activity: its menu, or the page that was chosen there. */
type Layer = { kind: 'menu' | 'feedback' } | { kind: 'share'; payload: SharePayload };

/** The full screen of an activity, with its header and its menu. Screens use it through `ActivitySheet`. */
export function ActivityFrame(props: ActivityFrameProps) {
  const {
    navigation,
    materialTitle,
    materialText,
    adult,
    favorite,
    feedbackOnly,
    headerTitle,
    headerTitleLeading,
    ...sheet
  } = props;
  const { state, dispatch, toast } = useApp();
  const insets = useSafeAreaInsets();
  const worded = useGenderText();
  // Words a text for the other person of the pair, who will read the shared message. What shows on
  // this screen goes through `worded`.
  const forPartner = useGenderText(otherPerson(state.activePerson));
  const title = worded(materialTitle ?? '');
  const text = worded(materialText);
  // JSON keeps the three parts apart. Joined with spaces, the title `a b` with the text `c` would
  // give the same key as `a` with `b c`.
  const commentKey = JSON.stringify([state.activePerson, title, text]);

  const material = useCatalogue().material(favorite?.id);
  // Only the menu and the header lose the favourite with `feedbackOnly`. `favorite` itself still
  // tells the feedback which material it is about.
  const kept = feedbackOnly ? undefined : favorite;
  // A game counts as a date too when its catalogue entry has `date`. This decides where the
  // bookmark goes: into the header for a date, into the menu for anything else.
  const isDate = kept?.kind === 'date' || (kept?.kind === 'game' && Boolean(material?.date));

  const hint = useSwipeHint(navigation?.stackPosition);
  // Content inside the frame can set this through `ActivityHeaderFallback`. It shows only where
  // `headerTitle` is missing or empty.
  const [fallbackTitle, setFallbackTitle] = useState<string | null>(null);

  const [layer, setLayer] = usePlace<Layer | null>(`over ${commentKey}`, null);
  const closeLayer = () => setLayer(null);
  const [openedBy, setOpenedBy] = useState(state.activePerson);
  // When the other person becomes active, what the first one had opened is closed. Setting state
  // during the render makes React render again before it shows anything, and storing the new
  // person first makes the condition false in that next render, which would otherwise repeat
  // without end.
  if (openedBy !== state.activePerson) {
    setOpenedBy(state.activePerson);
    setLayer(null);
  }

  // Null unless the menu is mounted, which is how `toggleMenu` and `dismissLayer` know whether it
  // is open.
  const menu = useRef<ActionMenuHandle>(null);
  const feedbackPage = useRef<SheetCloseHandle>(null);
  const feedback = useFeedback({
    commentKey,
    materialTitle: title,
    source: feedbackSource({
      screen: feedbackScreenOf(isDate, favorite, material),
      materialId: favorite?.id,
    }),
    // An open page gets the thanks as an argument of its `dismiss`. If the person has left the
    // page before the answer arrives, the ref is null and the toast shows directly.
    onSent() {
      const thank = () => toast('Спасибо за обратную связь, учтём.');
      if (feedbackPage.current) feedbackPage.current.dismiss(thank);
      else thank();
    },
  });

  const items: ActionMenuItem[] = [];
  if (!feedbackOnly) {
    // For a question, title and text are the same, and it is shared only once.
    const authored = [...new Set([materialTitle, materialText])].filter(Boolean).join('\n\n');
    // `authored` is the text before it is worded for anybody: both wordings are made from it, and
    // the message carries it along. A missing text is filtered out, so the title `A` alone gives
    // `A`, while `A` with the text `B` gives both with an empty line between them.
    const onPress = () => {
      const isAdult = adult || isAdultActivity(state, favorite?.id);
      // The `adult` key is there only when it is true. Other messages don't have it at all.
      const message = { text: forPartner(authored), authored, ...(isAdult && { adult: true }) };
      setLayer({ kind: 'share', payload: { title, text: worded(authored), private: false, message } });
    };
    items.push({ id: 'share', title: 'Поделиться', icon: 'share-2', onPress });
  }
  items.push({
    id: 'feedback',
    title: 'Обратная связь',
    icon: 'message-square',
    // Clears what remains of an earlier failure, so that the page doesn't open with an old error.
    onPress() {
      feedback.clearError();
      setLayer({ kind: 'feedback' });
    },
  });
  // There is no row without a favourite, or for a date, which has `ActivityFavoriteButton` in the
  // header.
  if (kept && !isDate) {
    const saved = isActivityFavorite(state, kept);
    items.push({
      id: 'favorite',
      title: favoriteLabel(saved),
      icon: 'bookmark',
      onPress: () => dispatch({ type: 'ACTIVITY_FAVORITE_TOGGLE', item: kept, on: !saved }),
    });
  }

  // The menu starts 68 points below the safe area, which counts as at least 8: an inset of 47
  // gives 115, an inset of 0 gives 76. Its key mounts a new menu when the activity or the person
  // changes. `FeedbackPage` is also mounted, but not visible, while the share sheet is open.
  const overlay =
    layer?.kind === 'menu' ? (
      <ActionMenu
        key={commentKey}
        ref={menu}
        items={items}
        top={Math.max(insets.top, 8) + 68}
        onClose={closeLayer}
      />
    ) : (
      layer && (
        <View style={styles.layer}>
          <FeedbackPage
            visible={layer.kind === 'feedback'}
            materialTitle={title}
            feedback={feedback}
            closeHandle={feedbackPage}
            onClose={closeLayer}
          />
          {layer.kind === 'share' && (
            <ShareSheet embedded payload={layer.payload} onClose={closeLayer} onSent={closeLayer} />
          )}
        </View>
      )
    );
  // The menu has to be asked to close, so that it can fade out and then call `closeLayer` itself.
  // For the pages the layer is cleared directly.
  const dismissLayer = () => (menu.current ? menu.current.dismiss() : closeLayer());
  // While the menu fades out its ref is still set, so a press at that moment calls `dismiss`
  // again, which does nothing, and doesn't open a second menu.
  const toggleMenu = () => {
    keyboard.dismiss();
    if (menu.current) menu.current.dismiss();
    else setLayer({ kind: 'menu' });
  };

  // `sheet` is spread before the frame's own props, so a caller can replace `name` but not the
  // title, the header, the footer or the overlay. `onOverlayDismiss` is undefined while nothing
  // lies over the cards.
  return (
    <ActivityCardFontProvider>
      <ActivityHeaderFallback value={setFallbackTitle}>
        <ActivityNavigation value={navigation ?? null}>
          <ActivitySwipeHint value={hint}>
            <Sheet
              name={title || headerTitle || 'Активность'}
              {...sheet}
              visible
              full
              activityCards
              stableActivity
              activityChrome
              closeIcon="arrow-left"
              title={
                <FrameTitle
                  navigation={navigation}
                  title={headerTitle || fallbackTitle}
                  leading={headerTitleLeading}
                />
              }
              headerRight={
                <>
                  {kept && isDate && <ActivityFavoriteButton item={kept} />}
                  <CircleButton icon="more-vertical" label="Меню активности" size={44} onPress={toggleMenu} />
                </>
              }
              footer={null}
              overlay={overlay}
              onOverlayDismiss={layer ? dismissLayer : undefined}
            />
          </ActivitySwipeHint>
        </ActivityNavigation>
      </ActivityHeaderFallback>
    </ActivityCardFontProvider>
  );
}

const styles = StyleSheet.create({
  layer: { ...StyleSheet.absoluteFill, zIndex: 100 },
});
