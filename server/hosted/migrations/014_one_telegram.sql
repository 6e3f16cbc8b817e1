-- A new password ends all other sessions, and with them the way in by Telegram: it may be that of somebody who had the
-- phone for a minute. Who has no other way in keeps it.
CREATE FUNCTION private.end_telegram() RETURNS trigger LANGUAGE plpgsql SECURITY DEFINER SET search_path = '' AS $$
BEGIN
  DELETE FROM public.identities WHERE provider = 'telegram' AND user_id = NEW.id
    AND NOT EXISTS (SELECT FROM public.users WHERE id = NEW.id AND telegram_only);
  RETURN NULL;
END $$;

-- The service may also write the old password anew while somebody signs in, with another key or cost. Only for a new one
-- it empties this column too (`UpdatePassword` in its `internal/models/user.go`).
CREATE TRIGGER end_telegram AFTER UPDATE OF reauthentication_token ON auth.users
  FOR EACH ROW WHEN (OLD.encrypted_password IS DISTINCT FROM NEW.encrypted_password)
  EXECUTE FUNCTION private.end_telegram();

CALL private.close_tables();
