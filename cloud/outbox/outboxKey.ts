/** The beginning of all keys under which the device stores the outbox of a user in one pair. */
export const outboxKey = ({ userId, pairId }: { userId: string; pairId: string }) =>
  `brenta-outbox:${userId}:${pairId}`;

/** The key of what `noteCompany` stores while the user is alone in this pair, or the partner has only just joined. */
export const aloneKey = (place: { userId: string; pairId: string }) => `${outboxKey(place)}:alone`;
