-- Anybody can sign up with anybody's address, and with as much `data` as they like. The service keeps it, and puts it
-- into every token of the owner: those would grow too long for any request. The application reads none of it.
CREATE FUNCTION private.drop_user_data() RETURNS trigger LANGUAGE plpgsql SET search_path = '' AS $$
BEGIN
  NEW.raw_user_meta_data := '{}';
  RETURN NEW;
END $$;

CREATE TRIGGER drop_user_data BEFORE INSERT OR UPDATE OF raw_user_meta_data ON auth.users
  FOR EACH ROW EXECUTE FUNCTION private.drop_user_data();

-- The same data comes here too, also under the names that the service needs.
CREATE FUNCTION private.drop_identity_data() RETURNS trigger LANGUAGE plpgsql SET search_path = '' AS $$
BEGIN
  NEW.identity_data := (
    SELECT coalesce(jsonb_object_agg(key, value), '{}') FROM jsonb_each(NEW.identity_data)
    WHERE key IN ('sub', 'email', 'email_verified', 'phone_verified', 'provider_id', 'iss')
      AND length(value::text) < 1000);
  RETURN NEW;
END $$;

CREATE TRIGGER drop_identity_data BEFORE INSERT OR UPDATE OF identity_data ON auth.identities
  FOR EACH ROW EXECUTE FUNCTION private.drop_identity_data();

-- As before, but for the first line of the loop: changing a table that people are writing to waits for them, and they
-- wait for it. So only new tables are changed.
CREATE OR REPLACE PROCEDURE private.close_tables() LANGUAGE plpgsql SET search_path = '' AS $$
DECLARE
  name text;
BEGIN
  FOR name IN SELECT tablename FROM pg_catalog.pg_tables WHERE schemaname = 'public' AND NOT rowsecurity LOOP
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

CALL private.close_tables();
