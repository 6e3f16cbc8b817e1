-- Whoever had only just met somebody had also said everything in the dialogue that they have alone. From now on it stands in the
-- pair of the two, and nowhere else: see docs/pairs.md, "Whose is a pair". What has arrived there after the two had parted stays.
DELETE FROM messages
  USING pair_states own, pairs
  WHERE messages.state_id = own.id AND pairs.state_id = own.id AND said_to IS NOT NULL AND EXISTS (
    SELECT FROM pair_states both_of JOIN pairs shared ON shared.state_id = both_of.id
    WHERE both_of.id <> own.id AND (both_of.lived_by IS NULL OR both_of.met_at IS NOT NULL)
      AND said_to IN (both_of.me_id, both_of.partner_id)
      AND CASE own.lived_by WHEN 'partner' THEN own.partner_id ELSE coalesce(own.me_id, own.partner_id) END
        IN (both_of.me_id, both_of.partner_id)
      AND (both_of.left_at IS NULL OR messages.written <= both_of.left_at));
