-- How far a pair has come, in one column: see `Stage` in accounts.ts. The functions before this don't know it. They take every pair
-- of two for a common past, and a pair that they begin is closed to others. So `lived_by`, `met_at`, `left_at` and `left_in` stay
-- empty from now on, and `had_visitor` is still written for them.
ALTER TABLE pair_states
  ADD COLUMN stage text,
  -- The revision up to which the dialogue has nothing of the guest. `first_met` and `last_parted` aren't used any more.
  ADD COLUMN first_met bigint,
  ADD COLUMN hosts_until bigint,
  -- When they have last met here, in milliseconds since 1970.
  ADD COLUMN last_met bigint,
  ADD COLUMN last_parted bigint;

-- Whoever had been joined by somebody had a second state, in which they could go on alone.
DELETE FROM pair_states USING pairs WHERE pairs.id = pair_id AND state_id <> pair_states.id;

-- Two who have only just met go on as they are.
UPDATE pair_states SET stage = CASE lived_by WHEN 'nobody' THEN 'met' ELSE lived_by END, first_met = met_at, last_met = met_at,
    hosts_until = greatest(met_at, dialogue_revision)
  WHERE lived_by IS NOT NULL AND met_at IS NOT NULL;

-- Somebody is alone where a partner has never answered. If all words there were for that partner, it is the pair of the two.
-- Otherwise it stays its author's alone.
UPDATE pair_states SET stage = 'me', first_met = dialogue_revision, last_met = 0, last_parted = dialogue_revision
  WHERE lived_by = 'me' AND met_at IS NULL AND NOT EXISTS (
    SELECT FROM messages WHERE state_id = pair_states.id AND content <> '' AND said_to IS DISTINCT FROM partner_id);
UPDATE pair_states SET me_id = CASE lived_by WHEN 'me' THEN me_id END, partner_id = CASE lived_by WHEN 'partner' THEN partner_id END
  WHERE lived_by IS NOT NULL AND stage IS NULL;

-- A guest has everything at home as well, such as answers to the host's questions. So nobody else gets in there.
UPDATE pair_states SET had_visitor = true
  FROM pairs_put_aside JOIN pairs ON pairs.id = pair_id WHERE pair_states.id = state_id AND holds_copies;
UPDATE pair_states SET stage = 'open' WHERE me_id IS NOT NULL AND partner_id IS NULL AND NOT had_visitor;
UPDATE pair_states SET lived_by = NULL, met_at = NULL WHERE lived_by IS NOT NULL;
