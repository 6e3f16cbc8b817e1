-- With many couples, what is done for one of them must not look through everybody's rows.

-- Signing out and deleting an account.
CREATE INDEX ON push_tokens (session_id);
CREATE INDEX ON diagnostics (user_id);
CREATE INDEX ON feedback (user_id);
CREATE INDEX ON invitations (invited_by);
CREATE INDEX ON invitations (accepted_by);
CREATE INDEX ON sign_in_grants (user_id);
CREATE INDEX ON telegram_challenges (user_id);

-- The planner expects a look-up by name to find more than it does, and from some ten million messages on would start a
-- second process for each.
ALTER TABLE messages SET (parallel_workers = 0);

-- What nobody can need any more ---------------------------------------------------------------------------

ALTER TABLE applied_operations
  ADD COLUMN applied_at bigint NOT NULL DEFAULT extract(epoch FROM now()) * 1000;
-- The rows stand in the order of their time, so an index of this kind takes hardly any room.
CREATE INDEX ON applied_operations USING brin (applied_at) WITH (autosummarize = on);

-- For the clock. It takes a portion at a time, so that nobody waits for it.
CREATE FUNCTION forget_old(now bigint) RETURNS void LANGUAGE sql AS $$
  -- A phone asks again as soon as it is used. One that was lying in a drawer for longer has been replaced.
  DELETE FROM applied_operations WHERE ctid = ANY(ARRAY(
    SELECT ctid FROM applied_operations WHERE applied_at < now - 180 * 86400000::bigint LIMIT 10000));
  DELETE FROM tries WHERE until <= now;
$$;
