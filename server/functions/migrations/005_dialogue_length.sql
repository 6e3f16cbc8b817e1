-- From before the first release. With people in the database, nobody could write while this counts: see "Older versions"
-- in CONTRIBUTING.md.

-- How much a dialogue holds, in characters of JSON: it has a limit, and nobody counts ten years for each message.
ALTER TABLE pair_states ADD COLUMN dialogue_length bigint NOT NULL DEFAULT 0;
UPDATE pair_states SET dialogue_length =
  (SELECT coalesce(sum(length(content)), 0) FROM messages WHERE state_id = pair_states.id);
