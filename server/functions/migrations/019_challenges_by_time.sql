-- Whoever begins to sign in with Telegram forgets what has expired, and must not look through what others have begun.
CREATE INDEX IF NOT EXISTS telegram_challenges_by_time ON telegram_challenges (expires_at);
