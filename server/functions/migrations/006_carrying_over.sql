-- A dialogue of ten years is carried over to a new layout in portions, each of them for good: see carryOver.ts.
ALTER TABLE pair_states
  -- To which layout, while that is going on.
  ADD COLUMN carried_layout integer,
  -- The last message that has got there.
  ADD COLUMN carried_to bigint;

-- What somebody has deleted could still be found by its words.
UPDATE messages SET words = NULL WHERE content = '' AND words IS NOT NULL;
