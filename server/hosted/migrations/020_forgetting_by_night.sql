ALTER FUNCTION forget_old(bigint) SET search_path = public;

-- As in 012, but for the time of the second.
CREATE OR REPLACE FUNCTION private.schedule_work() RETURNS void LANGUAGE plpgsql SET search_path = '' AS $$
BEGIN
  PERFORM cron.schedule('clock', '* * * * *', 'SELECT private.call_clock()');
  PERFORM cron.schedule('forgetting', '40 1 * * *', 'SELECT private.forget_old()');
  PERFORM cron.schedule('forgetting runs', '30 3 * * *',
    'DELETE FROM cron.job_run_details WHERE end_time < now() - interval ''7 days''');
END $$;

DO $$
BEGIN
  IF to_regclass('cron.job') IS NOT NULL THEN
    PERFORM private.schedule_work() FROM cron.job WHERE jobname = 'clock';
  END IF;
END $$;

CALL private.close_tables();
