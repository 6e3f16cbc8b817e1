-- The session in which somebody has left. Nothing was waiting on that phone, so nothing late comes from there.
ALTER TABLE pair_states ADD COLUMN left_in uuid;
