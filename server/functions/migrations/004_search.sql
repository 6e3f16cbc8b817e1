-- What a search goes by, in small letters. Empty where what a message shows depends on more than the message: those are
-- looked through with every search.
ALTER TABLE messages ADD COLUMN words text;
