-- With people in the database, build the first index by hand before, so that nobody has to wait for it:
-- CREATE INDEX CONCURRENTLY IF NOT EXISTS applied_operations_by_time ON applied_operations (applied_at);
CREATE INDEX IF NOT EXISTS applied_operations_by_time ON applied_operations (applied_at);
CREATE INDEX IF NOT EXISTS diagnostics_by_time ON diagnostics (created_at);
CREATE INDEX IF NOT EXISTS feedback_by_time ON feedback (created_at);
CREATE INDEX IF NOT EXISTS tries_by_time ON tries (until);

-- The planner can't know how much is old, and without an order would rather read everything.
CREATE OR REPLACE FUNCTION forget_old(now bigint) RETURNS void LANGUAGE sql AS $$
  -- A phone asks again as soon as it is used. One that was lying in a drawer for longer has been replaced.
  DELETE FROM applied_operations WHERE ctid = ANY(ARRAY(
    SELECT ctid FROM applied_operations WHERE applied_at < now - 180 * 86400000::bigint ORDER BY applied_at LIMIT 10000));
  DELETE FROM diagnostics WHERE ctid = ANY(ARRAY(
    SELECT ctid FROM diagnostics WHERE created_at < now - 180 * 86400000::bigint ORDER BY created_at LIMIT 10000));
  DELETE FROM feedback WHERE ctid = ANY(ARRAY(
    SELECT ctid FROM feedback WHERE created_at < now - 180 * 86400000::bigint ORDER BY created_at LIMIT 10000));
  -- Asked twice, since somebody may be trying again just now.
  DELETE FROM tries WHERE until <= now AND ctid = ANY(ARRAY(
    SELECT ctid FROM tries WHERE until <= now ORDER BY until LIMIT 10000));
$$;
