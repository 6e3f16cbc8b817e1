-- An account has one Telegram. A second one could only be linked behind the owner's back, and no screen shows it. The first
-- one stays.
DELETE FROM identities second USING identities first
WHERE second.provider = 'telegram' AND first.provider = 'telegram' AND second.user_id = first.user_id
  AND (second.created_at, second.subject) > (first.created_at, first.subject);
CREATE UNIQUE INDEX IF NOT EXISTS one_telegram ON identities (user_id) WHERE provider = 'telegram';
