import { View } from 'react-native';
import { sameContent } from '@/domain/base/sameContent';
import { adultActivityAllowed } from '@/domain/pair/adultContent';
import { ActivityTripletContext } from '@/features/activities/questions/activityTripletContext';
import { SparkAdultConsent } from '@/features/activities/scenarios/SparkAdultConsent';
import { useCatalogue } from '@/host/state/useCatalogue';
import { useLatest } from '@/platform/running/useLatest';
import { useApp } from '@/store/storeContext';
import { ActivityActions } from '@/ui/activity/ActivityActions';
import { Button } from '@/ui/kit/Button';
import { ActivityCollectionIntro } from './ActivityCollectionIntro';
import { CardHolder, CardScreen } from './CardHolder';
import { renderKey } from './dealing';
import { isAdultGated, isClosed } from './deckView';
import { EmptyDeck } from './EmptyDeck';
import { plannedSessionId } from './seriesBrowsePlan';
import { useCardWays } from './useCardWays';
import type { DeckHandle } from './useDeck';

type Props = {
  deck: DeckHandle;
  onChosen: () => void;
  onMood: () => void;
  onDrawing: (playing: boolean) => void;
};

/** What the activity browser shows: an intro, the cards, and buttons after the last one. Without cards, `EmptyDeck`. */
export function DeckCards({ deck, onChosen, onMood, onDrawing }: Props) {
  const { deal, view, completeSeries } = deck;
  const { request, plan } = deal;
  const { state } = useApp();
  const { activePerson } = state;
  const catalogue = useCatalogue();
  const close = useLatest(() => deck.close());
  const choose = useLatest(() => deck.close(onChosen));

  const triplet = plan ? { sessionIdFor: (id: string) => plannedSessionId(plan, id, activePerson) } : null;
  const ways = useCardWays(deck.table);
  // The `navigation` of the cards that are neither on top nor next to it. It says nothing of the deck, so it stays the
  // same at every move, and these cards aren't drawn again.
  const putAway = { completeSeries };

  // The next card is drawn ahead, so that a swipe needn't wait for it.
  const next = view.intro || view.next === undefined ? undefined : deal.queue[view.next];
  const cards = next && !view.held.includes(next) ? [...view.held, next] : view.held;

  return (
    <View testID="activity-deck-content" style={{ width: '100%' }}>
      <ActivityTripletContext key={plan ? `${plan.day}:${plan.round}` : 'plain'} value={triplet}>
        {view.intro && (
          <ActivityCollectionIntro key={request.collectionId} {...view.intro} onStart={deck.start} />
        )}
        {cards.map((item) => {
          const active = item === view.card && !view.intro;
          const way = ways.get(renderKey(item));
          // `ways` lags a little behind the state. The card on top takes the newest navigation, or a swipe could lead
          // to a card that has just been removed.
          const upToDate = !active || sameContent(way, deck.navigation);
          const navigation = upToDate ? (way ?? putAway) : deck.navigation;
          return (
            <CardHolder key={renderKey(item)} active={active} navigation={navigation}>
              {catalogue.read(() => isClosed(state, request, item)) ? (
                active &&
                view.gate && (
                  <SparkAdultConsent
                    onClose={close}
                    onAllow={deck.allowAdult}
                    onDecline={deck.declineAdult}
                  />
                )
              ) : (
                <CardScreen
                  item={item}
                  active={active}
                  navigation={navigation}
                  collectionId={request.collectionId}
                  topicTitle={view.topicTitle}
                  adultApproved={isAdultGated(request) && adultActivityAllowed(state)}
                  onClose={close}
                  onChosen={choose}
                  onDrawing={onDrawing}
                />
              )}
            </CardHolder>
          );
        })}
        {view.offersRound && !deck.celebrating && (
          <>
            <ActivityActions order={2}>
              <Button title="Продолжить" onPress={deck.continueTriplet} />
            </ActivityActions>
            <ActivityActions order={2}>
              <Button title="Другая категория" variant="ghost" onPress={close} />
            </ActivityActions>
          </>
        )}
      </ActivityTripletContext>
      {!view.card && !view.intro && !deck.introCategory && (
        <EmptyDeck section={request.section} onClose={close} onMood={() => deck.close(onMood)} />
      )}
    </View>
  );
}
