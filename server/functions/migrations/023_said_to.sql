-- For whom a message was, where that one has never answered: see words.ts. Until now all of it lay in a pair of its own.
ALTER TABLE messages ADD COLUMN said_to uuid;
UPDATE messages SET said_to = CASE lived_by WHEN 'me' THEN partner_id ELSE me_id END
  FROM pairs JOIN pair_states ON state_id = pair_states.id
  WHERE messages.state_id = pair_states.id AND lived_by IN ('me', 'partner') AND met_at IS NULL;
