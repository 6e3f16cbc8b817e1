ALTER FUNCTION forget_old(bigint) SET search_path = public;

CREATE FUNCTION private.forget_old() RETURNS void LANGUAGE sql SET search_path = '' AS $$
  SELECT public.forget_old((extract(epoch FROM clock_timestamp()) * 1000)::bigint)
$$;

-- Once the scheduler is there (docs/hosting.md). Forgetting is a job of its own, so that it and the clock never wait for each
-- other. The last one clears away what the scheduler notes down of each run.
CREATE FUNCTION private.schedule_work() RETURNS void LANGUAGE plpgsql SET search_path = '' AS $$
BEGIN
  PERFORM cron.schedule('clock', '* * * * *', 'SELECT private.call_clock()');
  PERFORM cron.schedule('forgetting', '* * * * *', 'SELECT private.forget_old()');
  PERFORM cron.schedule('forgetting runs', '30 3 * * *',
    'DELETE FROM cron.job_run_details WHERE end_time < now() - interval ''7 days''');
END $$;

-- Where the clock was going before.
DO $$
BEGIN
  IF to_regclass('cron.job') IS NOT NULL THEN
    PERFORM private.schedule_work() FROM cron.job WHERE jobname = 'clock';
  END IF;
END $$;

CALL private.close_tables();
