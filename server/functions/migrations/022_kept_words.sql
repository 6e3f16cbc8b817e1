-- Two who have only just met do everything in a state of their own as well, from now on also what they say to each other.
-- What was said until now stands only in the common one, so that is the past of the two. Nobody loses anything by
-- that: what somebody has brought is still where they have come from.
UPDATE pairs_put_aside SET holds_copies = false
  FROM pair_members JOIN pairs ON pairs.id = pair_members.pair_id JOIN pair_states ON pair_states.id = state_id
  WHERE pair_members.user_id = pairs_put_aside.user_id AND lived_by IS NOT NULL AND had_visitor;
UPDATE pair_states SET lived_by = NULL, met_at = NULL
  FROM pairs JOIN pair_members ON pair_members.pair_id = pairs.id
  WHERE pair_states.id = state_id AND lived_by IS NOT NULL AND had_visitor;

-- Where the two have parted since, it waits for the one who has said it.
INSERT INTO pairs_put_aside (pair_id, user_id, slot, put_aside_at, holds_copies)
  SELECT pairs.id, users.id, lived_by, pairs.created_at, false
  FROM pairs JOIN pair_states ON pair_states.id = state_id
  JOIN users ON users.id = CASE lived_by WHEN 'me' THEN me_id WHEN 'partner' THEN partner_id END
  WHERE me_id IS NOT NULL AND partner_id IS NOT NULL
    AND NOT EXISTS (SELECT FROM pair_members WHERE pair_members.pair_id = pairs.id)
  ON CONFLICT DO NOTHING;
