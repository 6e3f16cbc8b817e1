import { useEffect, useRef, useState } from 'react';
import { updateRecommendationDeck } from '@/domain/recommendation/recommendationDeck';
import type { QueueRequest } from '@/features/activities/browse/browseQueue';
import { useLatest } from '@/platform/running/useLatest';
import { usePlace } from '@/platform/views/coveringWindows';
import { useApp } from '@/store/storeContext';
import { dealCards, STORED_DECK, withBegun, withRecommendation } from './dealing';

/**
 * Deals the cards once. Only the cards selected for today (`recommendation`) are also brought up to date when the
 * pair's state changes, and kept on the device for the next opening.
 *
 * @param locked whether the person is recording or drawing an answer. Until that is done, no card is replaced
 */
export function useDeal(request: QueueRequest, locked: boolean) {
  const { state, deviceValues } = useApp();
  const [deal, setDeal] = usePlace('deck', () => dealCards(state, request, deviceValues));
  const { recommendation } = deal;

  const hands = useRef({ count: 0, late: false });
  const [round, setRound] = useState(0);
  const hold = useLatest((by: 'finger' | 'keyboard') => {
    hands.current.count += 1;
    if (by === 'keyboard') setDeal(withBegun);
    return () => {
      hands.current.count -= 1;
      if (hands.current.count || !hands.current.late) return;
      hands.current.late = false;
      setRound((now) => now + 1);
    };
  });
  useEffect(() => {
    if (locked) setDeal(withBegun);
  }, [locked, setDeal]);

  // Brings `recommendation` up to date, but not while the person drags a card or types. When they stop,
  // `hold` changes `round`, and this runs again.
  // biome-ignore lint/correctness/useExhaustiveDependencies: `round` only has to make the effect run again
  useEffect(() => {
    if (!recommendation || locked) return;
    if (hands.current.count) {
      hands.current.late = true;
      return;
    }
    const next = updateRecommendationDeck(state, recommendation);
    if (next === recommendation) return;
    // If the person has moved to another card since, `recommendation` has changed, and this effect runs again.
    setDeal((now) =>
      now.recommendation === recommendation ? withRecommendation(state, now, next, deviceValues) : now,
    );
  }, [state, recommendation, locked, round, setDeal, deviceValues]);

  useEffect(() => {
    const text = recommendation && JSON.stringify(recommendation);
    if (text && text !== deviceValues.get(STORED_DECK)) deviceValues.set(STORED_DECK, text);
  }, [recommendation, deviceValues]);

  return { deal, setDeal, hold };
}
