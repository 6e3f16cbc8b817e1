import { useMemo, useState } from 'react';
import { AccountContext, type AccountContextValue } from '@/cloud/account/useAccount';
import type { PairState } from '@/domain/records/pairState';
import { createDeviceValues } from '@/host/deviceValues';
import { storage } from '@/platform/storage';
import { Experience } from '@/shell/experience/Experience';
import { initialState } from '@/store/initialState';
import { reducer } from '@/store/reducer';
import { StoreContext } from '@/store/storeContext';

const pair: PairState = {
  ...initialState,
  hydrated: true,
  selfName: 'Аня',
  partnerName: 'Олег',
  activityPoints: 128,
};
const account = {
  snapshot: { pair: { id: 'pair', role: 'me', connected: true } },
} as unknown as AccountContextValue;

/** The main screen of a made-up pair that no server knows. */
export default function MainScreen() {
  const [state, setState] = useState(pair);
  const store = useMemo(
    () => ({
      state,
      confirmedState: state,
      deviceValues: createDeviceValues(storage, 'anna', 'pair', 'me', () => {}),
      dispatch: (action: Parameters<typeof reducer>[1]) => setState((before) => reducer(before, action)),
      toast: () => {},
      toastMessage: null,
      resolveActivityAnswer: async (answer: string) => answer,
    }),
    [state],
  );
  return (
    <AccountContext value={account}>
      <StoreContext value={store}>
        <Experience />
      </StoreContext>
    </AccountContext>
  );
}
