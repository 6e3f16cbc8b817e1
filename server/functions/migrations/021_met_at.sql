-- Two who have only just met have each a state of their own beside the common one, in which all they do is done as well.
-- Those who met before have none, so from now on what they have is their past. Nobody loses anything by that: what
-- somebody has brought is still where they have come from.
ALTER TABLE pair_states ADD COLUMN met_at bigint;
UPDATE pairs_put_aside SET holds_copies = false
  FROM pair_members JOIN pairs ON pairs.id = pair_members.pair_id JOIN pair_states ON pair_states.id = state_id
  WHERE pair_members.user_id = pairs_put_aside.user_id AND lived_by IS NOT NULL;
UPDATE pair_states SET lived_by = NULL, brought = NULL WHERE lived_by IS NOT NULL;

-- Whoever has lived with somebody doesn't show the next one what they had said to themselves until then.
UPDATE pair_states SET had_visitor = true
  WHERE (me_id IS NULL OR partner_id IS NULL) AND coalesce(me_id, partner_id) IN (
    SELECT me_id FROM pair_states WHERE partner_id IS NOT NULL
    UNION SELECT partner_id FROM pair_states WHERE me_id IS NOT NULL);
