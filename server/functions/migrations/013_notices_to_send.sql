-- Notices that the push service has still to take: see noticesToSend.ts.
CREATE TABLE notices_to_send (
  id uuid PRIMARY KEY REFERENCES push_deliveries ON DELETE CASCADE,
  token text NOT NULL,
  notice text NOT NULL, -- JSON
  due_at bigint NOT NULL
);
CREATE INDEX ON notices_to_send (due_at);

-- One of the two in each pair in which something has fallen due, as many as are served within a minute.
CREATE FUNCTION due_people(now bigint) RETURNS SETOF uuid LANGUAGE sql STABLE AS $$
  SELECT member.id FROM pair_states
  JOIN pairs ON pairs.id = pair_states.pair_id AND pairs.state_id = pair_states.id
  -- Of whoever is alone nothing is due: there is nobody to hear of it.
  CROSS JOIN LATERAL (
    SELECT min(user_id::text)::uuid AS id FROM pair_members WHERE pair_id = pairs.id HAVING count(*) = 2) member
  WHERE due_at <= now ORDER BY due_at, pair_states.id LIMIT 1000
$$;
