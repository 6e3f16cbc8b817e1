-- Times are whole milliseconds since 1970, and tokens and codes are kept as hashes only.
--
-- Whatever a person or a phone has written is stored as JSON text: plain text columns refuse the character
-- "\u0000" and half an emoji, which people do manage to send, and `jsonb` would put the fields in another order.

-- People and how they sign in -----------------------------------------------------------------------------

-- Only who has shown that the address is theirs.
CREATE TABLE users (
  id uuid PRIMARY KEY,
  email text NOT NULL UNIQUE, -- in lower case
  password_hash text,
  telegram_only boolean NOT NULL DEFAULT false,
  created_at bigint NOT NULL
);

-- Sign-ups that wait for the code from the mail. The address is free until it has come.
CREATE TABLE sign_ups (
  email text PRIMARY KEY,
  user_id uuid NOT NULL,
  password_hash text NOT NULL,
  created_at bigint NOT NULL
);

-- The ways in which a person signs in.
CREATE TABLE identities (
  provider text NOT NULL, -- 'email', 'google' or 'telegram'
  subject text NOT NULL, -- who they are there
  user_id uuid NOT NULL REFERENCES users ON DELETE CASCADE,
  created_at bigint NOT NULL,
  PRIMARY KEY (provider, subject)
);
CREATE INDEX ON identities (user_id);

CREATE TABLE sessions (
  id uuid PRIMARY KEY,
  user_id uuid NOT NULL REFERENCES users ON DELETE CASCADE,
  -- The number of its newest refresh token.
  refreshes integer NOT NULL DEFAULT 0,
  created_at bigint NOT NULL
);
CREATE INDEX ON sessions (user_id);

-- Digits sent by mail. The newest ones for an address and purpose count.
CREATE TABLE mailed_codes (
  email text NOT NULL,
  purpose text NOT NULL, -- 'signup', 'recovery' or 'email'
  hash text NOT NULL,
  tries integer NOT NULL DEFAULT 0,
  expires_at bigint NOT NULL,
  PRIMARY KEY (email, purpose)
);

-- Handed over in an address or by the Telegram bot, and exchanged once for a session.
CREATE TABLE sign_in_grants (
  hash text PRIMARY KEY,
  user_id uuid NOT NULL REFERENCES users ON DELETE CASCADE,
  -- Only the phone that asked for it knows the text behind this.
  code_challenge text,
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
  owner_id uuid NOT NULL, -- who may be gone: partners keep what they were sent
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

-- What a person says about themselves. There is one from the birth of the user.
CREATE TABLE profiles (
  user_id uuid PRIMARY KEY REFERENCES users ON DELETE CASCADE,
  content text NOT NULL -- JSON, with the fields that have been saved
);

CREATE TABLE pairs (
  id uuid PRIMARY KEY,
  -- Counts who joins and leaves.
  members_revision bigint NOT NULL DEFAULT 0,
  -- The one of its states that is in use.
  state_id uuid NOT NULL,
  created_at bigint NOT NULL
);

-- Whoever is in a pair. A slot without a row is free.
CREATE TABLE pair_members (
  pair_id uuid NOT NULL REFERENCES pairs ON DELETE CASCADE,
  slot text NOT NULL, -- 'me' or 'partner'
  user_id uuid NOT NULL UNIQUE REFERENCES users ON DELETE CASCADE,
  PRIMARY KEY (pair_id, slot)
);

-- Pairs in which nobody is, and who is going to come back to each: see docs/pairs.md, "Whose is a pair".
CREATE TABLE pairs_put_aside (
  pair_id uuid PRIMARY KEY REFERENCES pairs ON DELETE CASCADE,
  user_id uuid NOT NULL REFERENCES users ON DELETE CASCADE,
  slot text NOT NULL,
  put_aside_at bigint NOT NULL
);
CREATE INDEX ON pairs_put_aside (user_id);

CREATE TABLE invitations (
  code text PRIMARY KEY,
  pair_id uuid NOT NULL REFERENCES pairs ON DELETE CASCADE,
  invited_by uuid NOT NULL REFERENCES users ON DELETE CASCADE,
  expires_at bigint NOT NULL,
  accepted_by uuid REFERENCES users ON DELETE CASCADE
);
CREATE INDEX ON invitations (pair_id);

-- What two people share. While they have only just met, each of them also has one of their own beside it.
CREATE TABLE pair_states (
  id uuid PRIMARY KEY,
  pair_id uuid NOT NULL REFERENCES pairs ON DELETE CASCADE,
  -- Whose it is, also when they are somewhere else by now.
  me_id uuid,
  partner_id uuid,
  -- The revision of the pair at which its dialogue last changed.
  dialogue_revision bigint NOT NULL,
  -- When something in it has to happen by itself.
  due_at bigint
);
CREATE INDEX ON pair_states (pair_id);
CREATE INDEX ON pair_states (due_at) WHERE due_at IS NOT NULL;

-- One row for each field of the state, so that an action writes only those that it changed.
CREATE TABLE state_fields (
  state_id uuid NOT NULL REFERENCES pair_states ON DELETE CASCADE,
  field text NOT NULL,
  content text NOT NULL, -- JSON
  PRIMARY KEY (state_id, field)
);

-- The dialogue is what grows, so each message has a row.
CREATE TABLE messages (
  state_id uuid NOT NULL REFERENCES pair_states ON DELETE CASCADE,
  position bigint NOT NULL,
  content text NOT NULL, -- JSON
  -- The revision of the pair at which the message last changed.
  written bigint NOT NULL,
  -- The versions that the partners have seen.
  seen_by_me text,
  seen_by_partner text,
  PRIMARY KEY (state_id, position)
);

-- Everything that phones have sent, so that nothing takes effect twice.
CREATE TABLE applied_operations (
  user_id uuid NOT NULL REFERENCES users ON DELETE CASCADE,
  operation_id text NOT NULL,
  PRIMARY KEY (user_id, operation_id)
);

-- Leaving a pair or deleting an account may be asked for again when the answer got lost. By then the person
-- may be gone, so nothing here refers to them.
CREATE TABLE account_requests (
  user_id uuid NOT NULL,
  id text NOT NULL,
  carried_out_at bigint NOT NULL,
  PRIMARY KEY (user_id, id)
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
  PERFORM pg_notify(
    'realtime', json_build_object('table', TG_TABLE_NAME, 'record', row_to_json(coalesce(NEW, OLD)))::text);
  RETURN NULL;
END $$;

CREATE TRIGGER tell_realtime AFTER UPDATE ON pair_revisions FOR EACH ROW
  WHEN (current_setting('brenta.quiet', true) IS DISTINCT FROM 'on') EXECUTE FUNCTION tell_realtime();
-- The other phones of somebody who has deleted their account ask again, and find out.
CREATE TRIGGER tell_realtime AFTER UPDATE OR DELETE ON account_pair_signals FOR EACH ROW
  WHEN (current_setting('brenta.quiet', true) IS DISTINCT FROM 'on') EXECUTE FUNCTION tell_realtime();

CREATE FUNCTION welcome_user() RETURNS trigger LANGUAGE plpgsql AS $$
BEGIN
  INSERT INTO profiles (user_id, content) VALUES (NEW.id, '{}');
  INSERT INTO account_pair_signals (user_id, revision) VALUES (NEW.id, 0);
  RETURN NULL;
END $$;

CREATE TRIGGER welcome_user AFTER INSERT ON users FOR EACH ROW EXECUTE FUNCTION welcome_user();
