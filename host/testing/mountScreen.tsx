import { act, render } from '@testing-library/react-native';
import { type ReactElement, type ReactNode, useContext, useMemo, useSyncExternalStore } from 'react';
import { AccessibilityInfo, View } from 'react-native';
import { SafeAreaProvider } from 'react-native-safe-area-context';
import { AccountTextGenderProvider } from '@/cloud/account/AccountTextGenderProvider';
import { AccountContext, type AccountContextValue } from '@/cloud/account/useAccount';
import { createWatchedState } from '@/domain/base/watchedState';
import type { PairState } from '@/domain/records/pairState';
import { KeyboardTracker } from '@/platform/input/keyboardHeight';
import type { StoreAction } from '@/store/actions';
import { type Store, StoreContext } from '@/store/storeContext';
import { pairState } from '@/store/testing/pairState';
import { MotionProvider } from '@/ui/motion/MotionProvider';
import { NoticeProvider } from '@/ui/noticeHost/NoticeProvider';
import { NoticeContext } from '@/ui/notices/noticeContext';
import { GestureRoot } from '@/ui/sheet/GestureRoot';
import { type Sync, SyncContext } from '@/ui/sync/syncContext';
import { screenAccount } from './screenAccount';
import { createScreenStore } from './screenStore';

export type ScreenOptions = {
  /** The pair's state, on the phone of its `activePerson`. By default Аня and Олег, who haven't done anything yet. */
  state?: PairState;
  /** What the device has kept, by name. */
  deviceValues?: Record<string, string>;
  account?: Partial<AccountContextValue>;
  sync?: Partial<Sync>;
  /** With it, sheets and pages don't have to be waited for. */
  reducedMotion?: boolean;
};

/** Mounts a screen under all that the shell gives it. Find its parts with the testing library's `screen`. */
export async function mountScreen(element: ReactElement, options: ScreenOptions = {}) {
  const { state = pairState(), reducedMotion = false } = options;
  const store = createScreenStore(state, options.deviceValues ?? {});
  const account = { ...screenAccount(state), ...options.account };
  const retry = jest.fn(async () => {});
  const sync = createWatchedState<Sync>({
    confirmedState: state,
    status: { phase: 'ready', pending: 0 },
    items: [],
    retry,
    ...options.sync,
  });
  store.view.subscribe(() => sync.change({ confirmedState: store.view.get().confirmedState }));
  const toasts: string[] = [];

  const wrapper = ({ children }: { children: ReactNode }) => (
    <GestureRoot>
      <KeyboardTracker>
        <MotionProvider>
          <SafeAreaProvider>
            <NoticeProvider>
              <AccountContext value={account}>
                <AccountTextGenderProvider>
                  <SyncContext value={sync}>
                    <StoreProvider store={store} toasts={toasts}>
                      {children}
                    </StoreProvider>
                  </SyncContext>
                </AccountTextGenderProvider>
              </AccountContext>
            </NoticeProvider>
          </SafeAreaProvider>
        </MotionProvider>
      </KeyboardTracker>
    </GestureRoot>
  );

  // As in the application, it is known whether things may move before a screen comes.
  jest.spyOn(AccessibilityInfo, 'isReduceMotionEnabled').mockResolvedValue(reducedMotion);
  const { rerender } = render(<View />, { wrapper });
  await act(async () => {});
  rerender(element);
  await act(async () => {});

  return {
    /** As the screen sees it now. */
    state: () => store.view.get().state,
    /** What has been dispatched on this phone, the oldest first. */
    actions: store.actions,
    toasts,
    account,
    deviceValues: store.deviceValues,
    /** The person does something elsewhere in the application. */
    dispatch: (action: StoreAction) => act(() => store.dispatch(action)),
    /** The partner does something on their phone, and it arrives. */
    partner: (action: StoreAction) => act(() => store.dispatchAsPartner(action)),
    /** The server says how things stand, whatever has been done here. */
    serverSays: (state: PairState) => act(() => store.confirm(state)),
  };
}

type StoreProps = { store: ReturnType<typeof createScreenStore>; toasts: string[]; children: ReactNode };

function StoreProvider({ store, toasts, children }: StoreProps) {
  const notices = useContext(NoticeContext)?.queue;
  const ways = useMemo(
    () => ({
      deviceValues: store.deviceValues,
      dispatch: store.dispatch,
      toast(text: string) {
        toasts.push(text);
        notices?.push(text);
      },
      toastMessage: null,
      resolveActivityAnswer: async (answer: string) => answer,
    }),
    [store, toasts, notices],
  );
  const { state } = useSyncExternalStore(store.view.subscribe, store.view.get);
  const app: Store = useMemo(() => ({ state, ...ways }), [state, ways]);
  return <StoreContext value={app}>{children}</StoreContext>;
}
