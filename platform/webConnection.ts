/** A phone learns of the connection through its channel to the server and its return to the foreground. */
export const watchWebConnectionRecovery = (_resume: () => void, _offline?: () => void): (() => void) => {
  return () => {};
};
