-- An instance reads of a pair what its request comes to, not all that ten years have left.

ALTER TABLE pair_states
  -- 0 until the rows of the state say what the columns below are for: see carryOver.ts.
  ADD COLUMN layout integer NOT NULL DEFAULT 0;
ALTER TABLE pair_states ALTER COLUMN layout DROP DEFAULT;

ALTER TABLE state_fields
  -- The revision of the pair at which the field last changed. Its content is empty once it has no value any more.
  ADD COLUMN written bigint NOT NULL DEFAULT 0,
  -- Of a long field, what an instance has to know as long as nobody looks into it: see longFields.ts.
  ADD COLUMN summary text,
  -- A long field lies in rows of their own: see fieldRows.ts. Empty in the one that tells of it.
  ADD COLUMN part text NOT NULL DEFAULT '',
  -- The uploaded files that a part shows, as a JSON list.
  ADD COLUMN files text,
  DROP CONSTRAINT state_fields_pkey,
  ADD PRIMARY KEY (state_id, field, part);
-- Whoever writes without knowing of these columns is refused.
ALTER TABLE state_fields ALTER COLUMN written DROP DEFAULT;

ALTER TABLE messages
  -- The revision at which anything in the row last changed, read marks included. A row without content stands for a
  -- message that is gone, so that others hear of it.
  ADD COLUMN touched bigint NOT NULL DEFAULT 0,
  -- Until when rules and pages may come to it without naming it.
  ADD COLUMN wanted_until bigint,
  -- Hashes of the names by which they find it.
  ADD COLUMN names text[];
ALTER TABLE messages ALTER COLUMN touched DROP DEFAULT;
-- As text, so that nobody takes this one for a way to all messages of a state.
CREATE INDEX ON messages ((state_id::text), touched);
CREATE INDEX ON messages (state_id, touched) WHERE content = '';
CREATE INDEX ON messages (state_id, wanted_until) WHERE wanted_until IS NOT NULL;
-- Without waiting entries, through which every look-up would have to go.
CREATE INDEX ON messages USING gin (names) WITH (fastupdate = off);
