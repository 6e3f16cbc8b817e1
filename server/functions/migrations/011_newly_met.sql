-- Two who have met are nobody's common past before each of them has said or done something in their pair.
-- Whoever is together already, or has been, has a past, whatever was done in it.

ALTER TABLE pair_states
  -- Who has done something since they have met: 'me', 'partner', or 'nobody'. NULL once both have, and where nobody has met.
  ADD COLUMN lived_by text,
  -- What each of them has brought, as JSON, for as long.
  ADD COLUMN brought text;
