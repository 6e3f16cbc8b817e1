ALTER FUNCTION due_people(bigint) SET search_path = public;

-- Calls only when there is something to do, unless it is told to call `always`. A holiday evening is too much for one
-- instance, so each gets a portion. What was answered stands in net._http_response.
DROP FUNCTION private.call_clock();
CREATE FUNCTION private.call_clock(always boolean DEFAULT false) RETURNS void LANGUAGE plpgsql SET search_path = '' AS $$
DECLARE
  address text := (SELECT decrypted_secret FROM vault.decrypted_secrets WHERE name = 'project_address');
  secret text := (SELECT decrypted_secret FROM vault.decrypted_secrets WHERE name = 'clock_secret');
  now bigint := extract(epoch FROM clock_timestamp()) * 1000;
  portion uuid[];
BEGIN
  IF address IS NULL OR secret IS NULL THEN
    RAISE 'The clock needs the secrets project_address and clock_secret in the vault.';
  END IF;
  FOR portion IN
    SELECT array_agg(id) FROM public.due_people(now) WITH ORDINALITY due (id, place) GROUP BY (place - 1) / 40
    UNION ALL
    SELECT '{}' WHERE always
      OR EXISTS (SELECT FROM public.files_to_remove WHERE due_at <= now)
      OR EXISTS (SELECT FROM public.notices_to_send WHERE due_at <= now)
  LOOP
    PERFORM net.http_post(
      url := address || '/functions/v1/brenta/clock',
      body := jsonb_build_object('people', portion),
      headers := jsonb_build_object('Content-Type', 'application/json', 'X-Clock-Secret', secret),
      timeout_milliseconds := 30000);
  END LOOP;
END $$;

CALL private.close_tables();
