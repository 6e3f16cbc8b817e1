-- A pair is one past, and belongs to the two who have lived it. Until now a pair kept all that its people
-- had with others, and nobody found it once they were elsewhere.

-- The one who has stayed there comes in again in another state of that pair, or is still in it.
INSERT INTO pairs (id, state_id, created_at)
  SELECT pair_states.id, pair_states.id, pairs.created_at
  FROM pair_states JOIN pairs ON pairs.id = pair_id WHERE state_id <> pair_states.id;
INSERT INTO pair_revisions (pair_id, revision)
  SELECT pair_states.id, revision
  FROM pair_states JOIN pairs ON pairs.id = pair_id JOIN pair_revisions USING (pair_id) WHERE state_id <> pair_states.id;
INSERT INTO pairs_put_aside (pair_id, user_id, slot, put_aside_at)
  SELECT DISTINCT ON (old.id) old.id, person.id, person.slot, pairs.created_at
  FROM pair_states old
  JOIN pairs ON pairs.id = old.pair_id
  CROSS JOIN LATERAL (VALUES (me_id, 'me'), (partner_id, 'partner')) person (id, slot)
  JOIN users ON users.id = person.id
  WHERE state_id <> old.id
  ORDER BY old.id,
    EXISTS (SELECT FROM pair_members WHERE pair_id = old.pair_id AND user_id = person.id) DESC,
    EXISTS (SELECT FROM pair_states other
      WHERE pair_id = old.pair_id AND other.id <> old.id AND person.id IN (other.me_id, other.partner_id)) DESC;
UPDATE pair_states SET pair_id = pair_states.id FROM pairs WHERE pairs.id = pair_id AND state_id <> pair_states.id;

CREATE INDEX ON pair_states (me_id);
CREATE INDEX ON pair_states (partner_id);

-- Files of deleted accounts that the storage has still to remove.
CREATE TABLE files_to_remove (
  path text PRIMARY KEY,
  -- Whose account it was. They may ask again whether everything is gone.
  user_id uuid NOT NULL,
  due_at bigint NOT NULL DEFAULT 0,
  -- Until then the address to which the file was to be sent takes it, also after it was removed.
  open_until bigint NOT NULL
);
