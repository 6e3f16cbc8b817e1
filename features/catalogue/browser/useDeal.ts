import { useEffect, useState } from 'react';
import { updateRecommendationDeck } from '@/domain/recommendation/recommendationDeck';
import type { QueueRequest } from '@/features/activities/browse/browseQueue';
import { useApp } from '@/store/storeContext';
import { dealCards, withRecommendation } from './dealing';

const STORED_DECK = 'recommendation-deck';

/** Deals the cards once. Today's selection alone goes on following the pair, and is kept for the next opening. */
export function useDeal(request: QueueRequest) {
  const { state, deviceValues } = useApp();
  const [deal, setDeal] = useState(() => dealCards(state, request, deviceValues.get(STORED_DECK)));
  const { recommendation } = deal;

  useEffect(() => {
    if (!recommendation) return;
    const next = updateRecommendationDeck(state, recommendation);
    if (next === recommendation) return;
    // After a move in between, this runs again.
    setDeal((now) => (now.recommendation === recommendation ? withRecommendation(state, now, next) : now));
  }, [state, recommendation]);

  useEffect(() => {
    const text = recommendation && JSON.stringify(recommendation);
    if (text && text !== deviceValues.get(STORED_DECK)) deviceValues.set(STORED_DECK, text);
  }, [recommendation, deviceValues]);

  return [deal, setDeal] as const;
}
