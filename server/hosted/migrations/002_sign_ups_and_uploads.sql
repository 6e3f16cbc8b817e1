-- Anybody can sign up with anybody's address, and the service keeps the first password. The code from the mail then
-- shows who reads it, and not whose password that is. So it goes, and the application sets that of the person who
-- has brought the code. Nobody has a session before.
CREATE FUNCTION private.forget_claimed_password() RETURNS trigger LANGUAGE plpgsql SET search_path = '' AS $$
BEGIN
  NEW.encrypted_password := NULL;
  RETURN NEW;
END $$;

CREATE TRIGGER forget_claimed_password BEFORE UPDATE OF email_confirmed_at ON auth.users
  FOR EACH ROW WHEN (OLD.email_confirmed_at IS NULL AND NEW.email_confirmed_at IS NOT NULL)
  EXECUTE FUNCTION private.forget_claimed_password();

-- Phones send their files here themselves, so the bucket has to know what it takes: `server/common/mediaTypes.ts`
-- says why no other types, and `server/functions/operations/media.ts` has the size.
UPDATE storage.buckets SET
  file_size_limit = 30 * 1024 * 1024,
  allowed_mime_types = ARRAY[
    'audio/3gpp', 'audio/aac', 'audio/flac', 'audio/m4a', 'audio/mp4', 'audio/mpeg', 'audio/ogg', 'audio/wav',
    'audio/webm', 'audio/x-m4a', 'audio/x-wav', 'image/avif', 'image/bmp', 'image/gif', 'image/heic', 'image/heif',
    'image/jpeg', 'image/png', 'image/webp', 'application/octet-stream']
WHERE id = 'media';

CALL private.close_tables();
