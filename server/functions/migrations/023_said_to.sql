-- For whom a message was, where that one has never answered. Until now all of it lay apart: in a pair of its own once
-- the two had parted, and until then in a state of whoever had come.
ALTER TABLE messages ADD COLUMN said_to uuid;
UPDATE messages SET said_to = CASE lived_by WHEN 'me' THEN partner_id ELSE me_id END
  FROM pairs JOIN pair_states ON state_id = pair_states.id
  WHERE messages.state_id = pair_states.id AND lived_by IN ('me', 'partner') AND met_at IS NULL;
UPDATE messages SET said_to = host.user_id
  FROM pair_states own JOIN pairs ON pairs.id = own.pair_id JOIN pair_states common ON common.id = pairs.state_id
  JOIN pair_members guest ON guest.pair_id = pairs.id AND guest.user_id IN (own.me_id, own.partner_id)
  JOIN pair_members host ON host.pair_id = pairs.id AND host.user_id <> guest.user_id
  JOIN pairs_put_aside home ON home.user_id = guest.user_id AND put_aside_at = common.met_at
  WHERE messages.state_id = own.id AND own.id <> common.id;
