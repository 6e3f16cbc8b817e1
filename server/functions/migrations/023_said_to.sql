-- For whom a message was, where that one has never answered: see words.ts. Until now all of it lay in a pair of its own.
ALTER TABLE messages ADD COLUMN said_to uuid;
UPDATE messages SET said_to = CASE lived_by WHEN 'me' THEN partner_id ELSE me_id END
  FROM pairs JOIN pair_states ON state_id = pair_states.id
  WHERE messages.state_id = pair_states.id AND lived_by IN ('me', 'partner') AND met_at IS NULL;

-- Of two who have only just met, whoever has come does everything at home as well from now on. What was done before that isn't
-- there, so it is the past of the two. Nobody loses anything by that: what they have brought is still where they come from.
DELETE FROM pair_states own USING pairs, pair_states common, pairs_put_aside home
  WHERE pairs.id = own.pair_id AND common.id = pairs.state_id AND own.id <> common.id
    AND user_id IN (own.me_id, own.partner_id) AND put_aside_at = common.met_at;
UPDATE pairs_put_aside SET holds_copies = false
  FROM pair_members JOIN pairs ON pairs.id = pair_members.pair_id JOIN pair_states ON pair_states.id = state_id
  WHERE pair_members.user_id = pairs_put_aside.user_id AND put_aside_at = met_at AND lived_by <> 'nobody';
UPDATE pair_states SET lived_by = NULL, met_at = NULL WHERE lived_by <> 'nobody' AND met_at IS NOT NULL;

-- And what the one had before in whose pair they have met becomes a pair that waits for them.
INSERT INTO pairs (id, state_id, created_at)
  SELECT own.id, own.id, created_at FROM pair_states own JOIN pairs ON pairs.id = own.pair_id
  JOIN pair_states common ON common.id = state_id WHERE own.id <> common.id AND common.met_at IS NULL;
INSERT INTO pair_revisions (pair_id, revision)
  SELECT own.id, revision FROM pair_states own JOIN pairs ON pairs.id = own.id
  JOIN pair_revisions USING (pair_id) WHERE own.pair_id <> own.id;
INSERT INTO pairs_put_aside (pair_id, user_id, slot, put_aside_at, holds_copies)
  SELECT own.id, users.id, CASE users.id WHEN own.me_id THEN 'me' ELSE 'partner' END, 0, false
  FROM pair_states own JOIN pairs ON pairs.id = own.id JOIN users ON users.id IN (own.me_id, own.partner_id)
  WHERE own.pair_id <> own.id;
UPDATE pair_states SET pair_id = pair_states.id FROM pairs WHERE pairs.id = pair_states.id AND pair_id <> pair_states.id;
