-- Whoever comes to somebody new leaves at home what they bring, since the two may part as if they had never met. Once they
-- have a past, these copies are old: see leaving.ts.
ALTER TABLE pairs_put_aside ADD COLUMN holds_copies boolean NOT NULL DEFAULT true;
