/** Under which the device keeps what a user has done in a pair and nobody has sent yet. */
export const outboxKey = ({ userId, pairId }: { userId: string; pairId: string }) =>
  `brenta-outbox:${userId}:${pairId}`;

/** Under which it notes that the user is alone there, and whose dialogue it is. */
export const aloneKey = (place: { userId: string; pairId: string }) => `${outboxKey(place)}:alone`;
