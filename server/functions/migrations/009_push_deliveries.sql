-- A person's old deliveries go whenever there is a new one.
CREATE INDEX ON push_deliveries (user_id, created_at);
