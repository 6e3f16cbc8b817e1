import type { PageAddress } from './pageAddress';

export type { PageAddress };

export const pageAddress: PageAddress | undefined = {
  address: location.href,
  replace: (address) => history.replaceState(history.state, '', address),
  ask: (question) => window.confirm(question),
};
