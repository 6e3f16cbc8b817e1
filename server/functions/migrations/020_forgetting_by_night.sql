-- What is deleted stays in the way until the database tidies up, and each run has to pass it. So there is one a night, which
-- takes all that is old. In this language the planner knows how little that is, and takes the index.
CREATE OR REPLACE FUNCTION forget_old(now bigint) RETURNS void LANGUAGE plpgsql AS $$
DECLARE
  half_a_year_ago bigint := now - 180 * 86400000::bigint;
BEGIN
  -- A phone asks again as soon as it is used. One that was lying in a drawer for longer has been replaced.
  DELETE FROM applied_operations WHERE applied_at < half_a_year_ago;
  DELETE FROM diagnostics WHERE created_at < half_a_year_ago;
  DELETE FROM feedback WHERE created_at < half_a_year_ago;
  DELETE FROM tries WHERE until <= now;
END $$;
