ALTER FUNCTION forget_old(bigint) SET search_path = public;

-- Nobody hears it here: the service's realtime reads what the tables publish. And all who tell something have to wait
-- for each other until they have committed.
DROP FUNCTION tell_realtime CASCADE;

-- As in 007, and now it also forgets what is old, and finds a pair by its key.
CREATE OR REPLACE FUNCTION private.call_clock() RETURNS void LANGUAGE plpgsql SET search_path = '' AS $$
DECLARE
  address text := (SELECT decrypted_secret FROM vault.decrypted_secrets WHERE name = 'project_address');
  secret text := (SELECT decrypted_secret FROM vault.decrypted_secrets WHERE name = 'clock_secret');
  now bigint := extract(epoch FROM clock_timestamp()) * 1000;
BEGIN
  PERFORM public.forget_old(now);
  IF address IS NULL OR secret IS NULL THEN
    RAISE 'The clock needs the secrets project_address and clock_secret in the vault.';
  END IF;
  IF EXISTS (SELECT FROM public.files_to_remove WHERE due_at <= now) OR EXISTS (
    SELECT FROM public.pair_states
    JOIN public.pairs ON pairs.id = pair_states.pair_id AND pairs.state_id = pair_states.id
    WHERE due_at <= now
      AND (SELECT count(*) FROM public.pair_members WHERE pair_members.pair_id = pairs.id) = 2
  ) THEN
    PERFORM net.http_post(
      url := address || '/functions/v1/brenta/clock',
      headers := jsonb_build_object('Content-Type', 'application/json', 'X-Clock-Secret', secret),
      timeout_milliseconds := 30000);
  END IF;
END $$;

CALL private.close_tables();
