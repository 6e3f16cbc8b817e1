-- Times are whole milliseconds since 1970, and tokens and codes are kept as hashes only.
--
-- Whatever a person or a phone has written is stored as JSON text: plain text columns refuse the character
-- "\u0000" and half an emoji, which people do manage to send, and `jsonb` would put the fields in another order.

-- People and how they sign in -----------------------------------------------------------------------------

CREATE TABLE users (
  id uuid PRIMARY KEY,
  email text NOT NULL UNIQUE, -- in lower case
  password_hash text,
  -- Until then the address counts as free.
  confirmed_at bigint,
  telegram_only boolean NOT NULL DEFAULT false,
  metadata text NOT NULL DEFAULT '{}',
  created_at bigint NOT NULL
);

CREATE TABLE identities (
  provider text NOT NULL,
  subject text NOT NULL,
  user_id uuid NOT NULL REFERENCES users ON DELETE CASCADE,
  created_at bigint NOT NULL,
  PRIMARY KEY (provider, subject)
);
CREATE INDEX ON identities (user_id);

CREATE TABLE sessions (
  id uuid PRIMARY KEY,
  user_id uuid NOT NULL REFERENCES users ON DELETE CASCADE,
  created_at bigint NOT NULL
);
CREATE INDEX ON sessions (user_id);

CREATE TABLE refresh_tokens (
  hash text PRIMARY KEY,
  session_id uuid NOT NULL REFERENCES sessions ON DELETE CASCADE,
  -- The token that this one replaced. It stays good until this one has been used.
  parent text,
  used_at bigint,
  created_at bigint NOT NULL
);
CREATE INDEX ON refresh_tokens (session_id);

-- Six digits sent by mail. The newest one for an address and purpose counts.
CREATE TABLE mailed_codes (
  email text NOT NULL,
  purpose text NOT NULL, -- 'signup', 'recovery' or 'email'
  hash text NOT NULL,
  wrong_tries integer NOT NULL DEFAULT 0,
  created_at bigint NOT NULL,
  expires_at bigint NOT NULL,
  PRIMARY KEY (email, purpose)
);

-- Handed over in an address or by the Telegram bot, and exchanged once for a session.
CREATE TABLE sign_in_grants (
  hash text PRIMARY KEY,
  user_id uuid NOT NULL REFERENCES users ON DELETE CASCADE,
  purpose text NOT NULL, -- 'pkce' or 'magiclink'
  code_challenge text,
  code_challenge_method text,
  expires_at bigint NOT NULL
);

CREATE TABLE telegram_challenges (
  id uuid PRIMARY KEY,
  secret_hash text NOT NULL,
  -- What the person sends to the bot.
  start_code text NOT NULL UNIQUE,
  purpose text NOT NULL, -- 'login' or 'link'
  user_id uuid REFERENCES users ON DELETE CASCADE,
  telegram_id text,
  confirmed_at bigint,
  expires_at bigint NOT NULL
);

-- How often something was tried: see tries.ts.
CREATE TABLE tries (
  subject text PRIMARY KEY,
  count integer NOT NULL,
  until bigint NOT NULL
);

-- Media, notices and reports ------------------------------------------------------------------------------

CREATE TABLE media (
  path text PRIMARY KEY,
  owner_id uuid REFERENCES users ON DELETE SET NULL,
  mime_type text NOT NULL,
  size bigint NOT NULL,
  created_at bigint NOT NULL
);
CREATE INDEX ON media (owner_id);

CREATE TABLE push_tokens (
  token text PRIMARY KEY,
  user_id uuid NOT NULL REFERENCES users ON DELETE CASCADE,
  session_id uuid REFERENCES sessions ON DELETE CASCADE,
  platform text NOT NULL,
  updated_at bigint NOT NULL
);
CREATE INDEX ON push_tokens (user_id);

CREATE TABLE push_deliveries (
  id uuid PRIMARY KEY,
  user_id uuid NOT NULL REFERENCES users ON DELETE CASCADE,
  created_at bigint NOT NULL,
  opened_at bigint
);

CREATE TABLE diagnostics (
  id bigint GENERATED ALWAYS AS IDENTITY PRIMARY KEY,
  user_id uuid REFERENCES users ON DELETE SET NULL,
  event text NOT NULL, -- JSON
  created_at bigint NOT NULL
);

CREATE TABLE feedback (
  id bigint GENERATED ALWAYS AS IDENTITY PRIMARY KEY,
  user_id uuid REFERENCES users ON DELETE SET NULL,
  content text NOT NULL, -- JSON
  created_at bigint NOT NULL
);

-- Pairs ---------------------------------------------------------------------------------------------------

CREATE TABLE profiles (
  user_id uuid PRIMARY KEY REFERENCES users ON DELETE CASCADE,
  content text NOT NULL -- JSON
);

CREATE TABLE pairs (
  id uuid PRIMARY KEY,
  created_at bigint NOT NULL
);

CREATE TABLE pair_members (
  pair_id uuid NOT NULL REFERENCES pairs ON DELETE CASCADE,
  slot text NOT NULL, -- 'me' or 'partner'
  user_id uuid NOT NULL UNIQUE REFERENCES users ON DELETE CASCADE,
  PRIMARY KEY (pair_id, slot)
);

-- Signals -------------------------------------------------------------------------------------------------
-- Phones listen to these two tables. A change of a row is told to the channel "realtime" of this database,
-- which hears of it after the commit and never of what was rolled back.

CREATE TABLE pair_revisions (
  pair_id uuid PRIMARY KEY REFERENCES pairs ON DELETE CASCADE,
  revision bigint NOT NULL
);

CREATE TABLE account_pair_signals (
  user_id uuid PRIMARY KEY REFERENCES users ON DELETE CASCADE,
  revision bigint NOT NULL
);

CREATE FUNCTION tell_realtime() RETURNS trigger LANGUAGE plpgsql AS $$
BEGIN
  PERFORM pg_notify('realtime', json_build_object('table', TG_TABLE_NAME, 'record', row_to_json(NEW))::text);
  RETURN NULL;
END $$;

CREATE TRIGGER tell_realtime AFTER UPDATE ON pair_revisions FOR EACH ROW EXECUTE FUNCTION tell_realtime();
CREATE TRIGGER tell_realtime AFTER UPDATE ON account_pair_signals FOR EACH ROW EXECUTE FUNCTION tell_realtime();
