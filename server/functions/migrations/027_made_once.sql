-- Whoever had gone to a partner had left copies of their things in the dialogue that they have alone. From now on these are only in
-- the pair with the partner. Photos that they have sent to themselves stay in that dialogue, but not among its moments.
DELETE FROM state_fields USING pairs_put_aside JOIN pairs ON pairs.id = pair_id JOIN pair_states ON pair_states.id = state_id
  WHERE state_fields.state_id = pair_states.id AND holds_copies
    AND (me_id IS NULL OR partner_id IS NULL OR stage = 'me')
    AND field IN ('notes', 'wishes', 'wishCategories', 'wishBoard', 'savedMoments', 'sharedEvents', 'togetherSince',
      'calendarPreferences', 'calendarNotices', 'dateSurprises', 'favoriteActivities', 'savedDates', 'customGames', 'aliasWords',
      'memories', 'personalNuances', 'moods', 'activitySpark', 'aiPreferences', 'switches');
UPDATE pairs_put_aside SET holds_copies = false WHERE holds_copies;
