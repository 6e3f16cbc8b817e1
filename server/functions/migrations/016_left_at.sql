-- When one of the two has left the other one here: what they had said before may still arrive.
ALTER TABLE pair_states ADD COLUMN left_at bigint;
