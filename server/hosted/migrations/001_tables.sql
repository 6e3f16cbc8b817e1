-- What the hosted service needs beside the tables. A file here is appended to the functions' migration of the
-- same number, so that a table and its rights arrive in one transaction.

-- The service's data interface doesn't reach into this schema.
CREATE SCHEMA private;

-- People --------------------------------------------------------------------------------------------------
-- The service signs them in and keeps them in its schema "auth". Our own tables follow.

ALTER TABLE users ADD FOREIGN KEY (id) REFERENCES auth.users ON DELETE CASCADE;
ALTER TABLE sessions ADD FOREIGN KEY (id) REFERENCES auth.sessions ON DELETE CASCADE;

CREATE FUNCTION private.follow_user() RETURNS trigger LANGUAGE plpgsql SECURITY DEFINER SET search_path = '' AS $$
BEGIN
  INSERT INTO public.users (id, email, telegram_only, created_at)
  VALUES (
    NEW.id, lower(NEW.email), coalesce(NEW.raw_app_meta_data @> '{"telegram_only": true}', false),
    extract(epoch FROM clock_timestamp()) * 1000)
  ON CONFLICT (id) DO UPDATE SET email = excluded.email, telegram_only = excluded.telegram_only;
  RETURN NULL;
END $$;

CREATE TRIGGER follow_user AFTER INSERT OR UPDATE OF email, email_confirmed_at, raw_app_meta_data ON auth.users
  FOR EACH ROW WHEN (NEW.email_confirmed_at IS NOT NULL) EXECUTE FUNCTION private.follow_user();

CREATE FUNCTION private.follow_session() RETURNS trigger LANGUAGE plpgsql SECURITY DEFINER SET search_path = '' AS $$
BEGIN
  INSERT INTO public.sessions (id, user_id, created_at)
  SELECT NEW.id, id, extract(epoch FROM clock_timestamp()) * 1000 FROM public.users WHERE id = NEW.user_id;
  RETURN NULL;
END $$;

CREATE TRIGGER follow_session AFTER INSERT ON auth.sessions FOR EACH ROW EXECUTE FUNCTION private.follow_session();

-- In the transaction that deletes the account, so that no address is ever left behind.
CREATE FUNCTION private.forget_user() RETURNS trigger LANGUAGE plpgsql SECURITY DEFINER SET search_path = '' AS $$
BEGIN
  DELETE FROM auth.users WHERE id = OLD.id;
  RETURN NULL;
END $$;

CREATE TRIGGER forget_user AFTER DELETE ON users FOR EACH ROW EXECUTE FUNCTION private.forget_user();

-- These two run inside the service's own statements, whose search path is not ours.
ALTER FUNCTION welcome_user() SET search_path = public;
ALTER FUNCTION tell_realtime() SET search_path = public;

-- Rights --------------------------------------------------------------------------------------------------
-- Only the functions touch the tables, as their owner. Projects differ in what they grant by default, so all
-- of that is taken back. A later migration that adds a table or a function ends with this call too.

CREATE PROCEDURE private.close_tables() LANGUAGE plpgsql SET search_path = '' AS $$
DECLARE
  name text;
BEGIN
  FOR name IN SELECT tablename FROM pg_catalog.pg_tables WHERE schemaname = 'public' LOOP
    EXECUTE format('ALTER TABLE public.%I ENABLE ROW LEVEL SECURITY', name);
  END LOOP;
  REVOKE ALL ON ALL TABLES IN SCHEMA public FROM PUBLIC, anon, authenticated, service_role;
  REVOKE ALL ON ALL SEQUENCES IN SCHEMA public FROM PUBLIC, anon, authenticated, service_role;
  REVOKE ALL ON ALL ROUTINES IN SCHEMA public, private FROM PUBLIC, anon, authenticated, service_role;

  -- The service's realtime tells a phone of the rows that its person may read.
  GRANT USAGE ON SCHEMA public TO authenticated;
  GRANT SELECT ON public.pair_revisions, public.account_pair_signals TO authenticated;
  GRANT EXECUTE ON FUNCTION private.own_pair() TO authenticated;
END $$;

CREATE FUNCTION private.own_pair() RETURNS uuid LANGUAGE sql STABLE SECURITY DEFINER SET search_path = '' AS $$
  SELECT pair_id FROM public.pair_members WHERE user_id = auth.uid()
$$;

CREATE POLICY members ON pair_revisions FOR SELECT TO authenticated USING (pair_id = (SELECT private.own_pair()));
CREATE POLICY own ON account_pair_signals FOR SELECT TO authenticated USING (user_id = (SELECT auth.uid()));

ALTER PUBLICATION supabase_realtime ADD TABLE pair_revisions, account_pair_signals;
-- Phones listen for nothing else, and a deleted row would be told to everybody, whatever the policies say.
ALTER PUBLICATION supabase_realtime SET (publish = 'update');

-- Media ---------------------------------------------------------------------------------------------------

-- "Public" serves a file to whoever knows its name. Listing and writing would take a policy, and there is none.
INSERT INTO storage.buckets (id, name, public) VALUES ('media', 'media', true);

-- The clock -----------------------------------------------------------------------------------------------

-- Scheduled once a minute (docs/hosting.md). Calls are counted and paid for, so none is made in vain.
CREATE FUNCTION private.call_clock() RETURNS void LANGUAGE plpgsql SET search_path = '' AS $$
DECLARE
  address text := (SELECT decrypted_secret FROM vault.decrypted_secrets WHERE name = 'project_address');
  secret text := (SELECT decrypted_secret FROM vault.decrypted_secrets WHERE name = 'clock_secret');
BEGIN
  IF address IS NULL OR secret IS NULL THEN
    RAISE 'The clock needs the secrets project_address and clock_secret in the vault.';
  END IF;
  IF EXISTS (
    SELECT FROM public.pair_states
    JOIN public.pairs ON pairs.state_id = pair_states.id
    JOIN public.pair_members ON pair_members.pair_id = pairs.id
    WHERE due_at <= (extract(epoch FROM clock_timestamp()) * 1000)::bigint
  ) THEN
    PERFORM net.http_post(
      url := address || '/functions/v1/brenta/clock',
      headers := jsonb_build_object('Content-Type', 'application/json', 'X-Clock-Secret', secret),
      timeout_milliseconds := 30000);
  END IF;
END $$;

CALL private.close_tables();
