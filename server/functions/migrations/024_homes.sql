-- Put the new functions in place right after this: until then, a guest can't leave somebody whom they have only just met.
--
-- Of two who have only just met, whoever has come does everything at home as well from now on. Until now they had a
-- state for that beside the pair. It is their home from now on, and before it lies the pair from which they have come. What a host
-- had before a meeting that an earlier migration has made a past becomes a pair that waits, too.
CREATE TEMPORARY TABLE homes AS
  SELECT own.id, users.id AS user_id, CASE users.id WHEN own.me_id THEN 'me' ELSE 'partner' END AS slot,
    pairs.created_at, revision, common.met_at, common.lived_by, home.pair_id AS home_id,
    before.me_id IS NOT NULL AND before.partner_id IS NOT NULL AND before.lived_by IS NULL AS has_past
  FROM pair_states own JOIN pairs ON pairs.id = own.pair_id JOIN pair_states common ON common.id = pairs.state_id
  JOIN pair_revisions ON pair_revisions.pair_id = pairs.id JOIN users ON users.id IN (own.me_id, own.partner_id)
  LEFT JOIN pairs_put_aside home ON home.user_id = users.id AND put_aside_at = common.met_at
  LEFT JOIN pairs old ON old.id = home.pair_id LEFT JOIN pair_states before ON before.id = old.state_id
  WHERE own.id <> common.id AND (common.met_at IS NULL OR home.pair_id IS NOT NULL);

-- Whoever has done nothing since they have come has everything at home already.
DELETE FROM pair_states USING homes WHERE pair_states.id = homes.id AND homes.lived_by <> slot AND NOT has_past;
DELETE FROM homes WHERE lived_by <> slot AND NOT has_past;

INSERT INTO pairs (id, state_id, created_at) SELECT id, id, created_at FROM homes;
INSERT INTO pair_revisions (pair_id, revision) SELECT id, revision FROM homes;
UPDATE pairs_put_aside SET put_aside_at = met_at - 1 FROM homes WHERE pairs_put_aside.pair_id = home_id AND NOT has_past;
INSERT INTO pairs_put_aside (pair_id, user_id, slot, put_aside_at, holds_copies)
  SELECT id, user_id, slot, coalesce(CASE WHEN has_past THEN met_at - 1 ELSE met_at END, 0), met_at IS NOT NULL FROM homes;
UPDATE pair_states SET pair_id = homes.id FROM homes WHERE pair_states.id = homes.id;
DROP TABLE homes;
