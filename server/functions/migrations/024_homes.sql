-- Of two who have only just met, whoever has come does everything at home as well from now on, and in no state beside the pair: see
-- ownDialogue.ts.
DELETE FROM pair_states own USING pairs, pair_states common, pairs_put_aside home
  WHERE pairs.id = own.pair_id AND common.id = pairs.state_id AND own.id <> common.id
    AND user_id IN (own.me_id, own.partner_id) AND put_aside_at = common.met_at;

-- What they have done until now isn't there, and whoever came from a past with somebody else has no such home. So what these two have
-- is their past, and what each has brought is still where they come from.
WITH past AS (
  UPDATE pair_states common SET lived_by = NULL, met_at = NULL
  FROM pairs, pair_members guest, pairs_put_aside home, pairs old, pair_states before
  WHERE pairs.state_id = common.id AND guest.pair_id = pairs.id AND home.user_id = guest.user_id
    AND put_aside_at = common.met_at AND old.id = home.pair_id AND before.id = old.state_id
    AND (common.lived_by = guest.slot
      OR (before.me_id IS NOT NULL AND before.partner_id IS NOT NULL AND before.lived_by IS NULL))
  RETURNING common.id
)
UPDATE pairs_put_aside SET holds_copies = false
  FROM past JOIN pair_states common USING (id) JOIN pair_members ON pair_members.pair_id = common.pair_id
  WHERE pairs_put_aside.user_id = pair_members.user_id AND put_aside_at = common.met_at;

-- What the host had before that becomes a pair that waits for them.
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
