/** The outbox of a user in one pair: the keys of all that the device stores for it begin with this. */
export const outboxKey = ({ userId, pairId }: { userId: string; pairId: string }) =>
  `brenta-outbox:${userId}:${pairId}`;

/** The key of what `noteCompany` stores while the user is alone in this pair, or the partner has only just joined. */
export const aloneKey = (place: { userId: string; pairId: string }) => `${outboxKey(place)}:alone`;
