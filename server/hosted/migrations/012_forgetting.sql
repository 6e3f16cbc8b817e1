ALTER FUNCTION forget_old(bigint) SET search_path = public;

-- A job of its own, so that forgetting and the clock never wait for each other (docs/hosting.md).
CREATE FUNCTION private.forget_old() RETURNS void LANGUAGE sql SET search_path = '' AS $$
  SELECT public.forget_old((extract(epoch FROM clock_timestamp()) * 1000)::bigint)
$$;

-- Whoever has set up the clock before has no such jobs yet. The second is for what the scheduler notes down of each run.
DO $$
BEGIN
  IF to_regclass('cron.job') IS NOT NULL THEN
    PERFORM
      cron.schedule('forgetting', '* * * * *', 'SELECT private.forget_old()'),
      cron.schedule('forgetting runs', '30 3 * * *',
        'DELETE FROM cron.job_run_details WHERE end_time < now() - interval ''7 days''')
    FROM cron.job WHERE jobname = 'clock';
  END IF;
END $$;

CALL private.close_tables();
