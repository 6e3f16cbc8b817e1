/*
 * Holds the state of an open deck and turns it into what the screen draws and what the person can
 * do. On each render the deal from `useDeal` is narrowed by `allowedKeys`, `deckView` works out
 * the card on top, its neighbours and any gate, and `deckNavigation` builds the buttons from that
 * view. The handlers change the deal through `setDeal`, which starts the next render. Effects then
 * record what was really shown: intros, seen cards and analytics. `locked` ties it together: it
 * stops swipes here and the replacement of cards in `useDeal`.
 */
import { useEffect, useRef, useState } from 'react';
import { useAccount } from '@/cloud/account/useAccount';
import { trackAnalyticsMaterial } from '@/cloud/analytics/deviceActivityAnalytics';
import { authoredCategory } from '@/domain/activities/catalogueDisplay';
import { adultContentAllowed } from '@/domain/pair/adultContent';
import type { QueueRequest } from '@/features/activities/browse/browseQueue';
import { activityIntroCategory } from '@/features/catalogue/intro/categoryIntros';
import { activityIntroSession } from '@/host/device/intros';
import { useCatalogue } from '@/host/state/useCatalogue';
import { keyboard } from '@/platform/input/keyboard';
import { useLatest } from '@/platform/running/useLatest';
import { useNow } from '@/platform/running/useNow';
import { speech } from '@/platform/sound/speech';
import { usePlace } from '@/platform/views/coveringWindows';
import { useApp } from '@/store/storeContext';
import type { ModalMotion } from '@/ui/motion/useModalMotion';
import { allowedKeys } from './allowedKeys';
import { continueTriplet, dealCards, movedTo, opensCollection, renderKey, withViewed } from './dealing';
import { deckNavigation } from './deckNavigation';
import { deckView, writtenGame } from './deckView';
import { itemId } from './itemTexts';
import { canLeaveSeriesForward } from './seriesBrowsePlan';
import { useDailyBonus } from './useDailyBonus';
import { useDeal } from './useDeal';

function hush() {
  keyboard.dismiss();
  speech.stop();
}

/** An open activity browser: which card is on top, what lies over it, and all that the person can do there. */
export function useDeck(opened: QueueRequest, exit: ModalMotion['exit'], onClose: () => void) {
  const { state, dispatch, deviceValues } = useApp();
  const person = state.activePerson;
  const gender = useAccount().snapshot?.profile.gender;
  const catalogue = useCatalogue();
  const now = useNow();
  const [locked, setLocked] = useState(false);
  const { deal, setDeal, hold } = useDeal(opened, locked);
  const { request, queue } = deal;

  const intros = activityIntroSession(deviceValues);
  // The spark section counts as begun once its intro is marked on the device. Any other section
  // begins at once, unless the request opens a collection.
  const [started, setStarted] = usePlace('deck begun', () =>
    opened.section === 'spark' ? intros.has('spark') : !opensCollection(opened),
  );
  // Read once and kept in state, because the effect below marks the intro as soon as it is shown.
  // Reading the mark on each render could take the intro away while the person is still looking at
  // it.
  const [categoryIntroDue, setCategoryIntroDue] = useState(() => !intros.has('category'));
  const [pickerOpen, setPickerOpen] = useState(false);
  const { celebrating, completeSeries, endCelebration } = useDailyBonus();

  const written = writtenGame(state, request);
  const introCategory = categoryIntroDue
    ? catalogue.read(() => activityIntroCategory(request, written && authoredCategory(written)))
    : undefined;
  const categoryIntro = Boolean(introCategory);
  const allowed = catalogue.read(() => allowedKeys(state, request, queue, gender));
  const view = catalogue.read(() => deckView(state, deal, allowed, { started, categoryIntro }));
  const { card, position, gate } = view;

  const closing = useRef(false);
  /**
   * When the person leaves a hidden adult card, this stores that they want no adult cards. If the card is hidden only
   * because the partner is a minor, it stores nothing.
   */
  const refuseAdult = () => {
    if (!adultContentAllowed(state)) dispatch({ type: 'SPARK_ADULT', person, choice: 'blocked' });
  };
  // A ref changes at once, so a second call before the next render already finds the deck closing.
  // It isn't reset, so one opened deck closes once. `after` runs last, when `onClose` has been
  // called.
  const close = useLatest((after?: () => void) => {
    if (closing.current) return;
    closing.current = true;
    hush();
    exit(() => {
      if (gate) refuseAdult();
      onClose();
      after?.();
    });
  });

  // Only a move forward asks `canLeaveSeriesForward`: from position 3, a move to 2 goes through
  // without it. Leaving a gate in either direction counts as refusing. In the spark section the
  // refusal is stored and the deck moves on, while elsewhere the whole deck closes and `close`
  // stores it.
  const move = useLatest((target: number | undefined) => {
    if (target === undefined) return;
    if (target > position && !canLeaveSeriesForward(state, deal.plan, position, target)) return;
    if (gate && request.section !== 'spark') return close();
    if (gate) refuseAdult();
    hush();
    setDeal((current) => movedTo(current, position, target));
  });
  // While an answer is being recorded or drawn, the target becomes undefined, which `move`
  // ignores.
  const previous = useLatest(() => move(locked ? undefined : view.previous));
  const next = useLatest(() => move(locked ? undefined : view.next));
  const start = () => setStarted(true);

  const chooseCollection = useLatest(() => {
    if (locked) return;
    hush();
    setPickerOpen(true);
  });
  // Choosing the collection that is already open changes nothing. For another one, all that
  // belonged to the old deck is put back first, so that no lock, celebration or begun state
  // carries over to the new cards.
  const switchTo = useLatest((collectionId: string) => {
    if (collectionId === request.collectionId) return;
    hush();
    endCelebration();
    setLocked(false);
    setStarted(false);
    setCategoryIntroDue(!intros.has('category'));
    setDeal(dealCards(state, { section: 'collection', collectionId }, deviceValues));
  });

  const sparkIntro = request.section === 'spark' && !started;
  useEffect(() => {
    if (categoryIntro) intros.mark('category');
    else if (sparkIntro) intros.mark('spark');
  }, [categoryIntro, sparkIntro, intros]);

  // A card counts as seen only when no intro lies before it. The effect depends on the key, not on
  // the card object, so a new render of the same card isn't recorded twice, but a change of person
  // is.
  const seenKey = started && !categoryIntro ? card?.key : undefined;
  useEffect(() => {
    speech.stop();
    if (!seenKey) return;
    dispatch({ type: 'SPARK_SEEN', person, key: seenKey });
    setDeal((current) => withViewed(current, seenKey));
  }, [seenKey, person, dispatch, setDeal]);

  // Undefined while something covers the card, so analytics counts only a card that is really in
  // view.
  const shownKey = categoryIntro || view.intro || gate || pickerOpen ? undefined : renderKey(card);
  const track = useLatest((key: string) => card && trackAnalyticsMaterial(card.kind, key, itemId(card)));
  useEffect(() => {
    if (shownKey) track(shownKey);
  }, [shownKey, track]);

  // Also handed on in `table`, from which `useCardWays` builds the navigation of the neighbouring
  // cards. The object is new on each render, and `useCardWays` makes up for that by comparing
  // contents.
  const controls = {
    previous,
    next,
    start,
    chooseCollection,
    completeSeries,
    locked,
    pickerOpen,
    categoryIntro,
  };
  return {
    deal,
    view,
    navigation: catalogue.read(() => deckNavigation(state, deal, view, controls, now)),
    table: { state, deal, allowed, controls, now },
    introCategory,
    pickerOpen,
    celebrating,
    /** The cards can't be swiped now. */
    still: locked || categoryIntro || pickerOpen,
    setLocked,
    hold,
    start,
    close,
    switchTo,
    completeSeries,
    endCelebration,
    closePicker: () => setPickerOpen(false),
    dismissCategoryIntro: () => setCategoryIntroDue(false),
    continueTriplet: () => setDeal(continueTriplet(state, deal, position)),
    allowAdult: () => dispatch({ type: 'SPARK_ADULT', person, choice: 'allowed' }),
    // Goes through `move`, so the rule for gates applies: the spark section goes on to the next
    // place, other sections close.
    declineAdult: () => move(position + 1),
  };
}

export type DeckHandle = ReturnType<typeof useDeck>;
