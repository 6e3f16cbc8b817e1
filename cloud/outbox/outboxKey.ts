/** The beginning of all keys under which the device stores the outbox of a user in one pair. */
export const outboxKey = ({ userId, pairId }: { userId: string; pairId: string }) =>
  `brenta-outbox:${userId}:${pairId}`;

/** The key of the entry which says that the user counts as alone in this pair: see `Alone` in `shell/begunAlone.ts`. */
export const aloneKey = (place: { userId: string; pairId: string }) => `${outboxKey(place)}:alone`;
