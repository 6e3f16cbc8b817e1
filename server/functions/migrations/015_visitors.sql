-- Somebody was here for a while, and what was said to them is for nobody else.
ALTER TABLE pair_states ADD COLUMN had_visitor boolean NOT NULL DEFAULT false;
