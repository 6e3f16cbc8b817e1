import { createContext, useCallback, useContext, useSyncExternalStore } from 'react';
import type { PairState } from '@/domain/records/pairState';
import type { StoreAction } from './actions';

/**
 * Texts that belong to this device and person alone, such as answers being typed. Null: there is no such text.
 * Undefined: it hasn't been read yet.
 */
export type DeviceValues = {
  get(name: string): string | null | undefined;
  set(name: string, value: string | null): void;
  /** Calls `listener` when the value changes. Also reads the value from the device if that hasn't been done yet. */
  subscribe(name: string, listener: () => void): () => void;
  load(name: string): Promise<void>;
};

/** What `useApp` gives the screens. */
export type Store = {
  /** As this device shows it: what the server has confirmed, with everything done since. */
  state: PairState;
  deviceValues: DeviceValues;
  dispatch(action: StoreAction): void;
  toast(text: string): void;
  /** Always null, and no screen reads it. Notices are shown by `toast`. */
  toastMessage: string | null;
  /** The answer as the server has it: uploaded photos and recordings have another address there than on the phone. */
  resolveActivityAnswer(answer: string): Promise<string>;
};

/** Null outside `RemoteAppProvider`, such as on the pages where somebody signs in. */
export const StoreContext = createContext<Store | null>(null);

/**
 * Says from which context a component reads the store: from `StoreContext` or, on a screen that may be out of sight,
 * from one that belongs to that screen (see `LaterStore`). A second provider of `StoreContext` wouldn't do there: when
 * the outer one changes, React renders all readers of `StoreContext` again, even those below the second one.
 */
export const StorePlace = createContext(StoreContext);

export const useStoreIfAny = (): Store | null => useContext(useContext(StorePlace));

export function useApp(): Store {
  const store = useStoreIfAny();
  if (!store) throw new Error('AppProvider is missing');
  return store;
}

export function useDeviceValue(
  deviceValues: DeviceValues | null | undefined,
  key: string,
): string | null | undefined {
  const subscribe = useCallback(
    (listener: () => void) => deviceValues?.subscribe(key, listener) ?? (() => {}),
    [deviceValues, key],
  );
  const get = () => deviceValues?.get(key);
  return useSyncExternalStore(subscribe, get, get);
}

/** An answer being typed. A text on this device is newer than `questionDrafts`, and so is taken even if it is empty. */
export function useActivityDraft(id: string): string {
  const { state, deviceValues } = useApp();
  const typed = useDeviceValue(deviceValues, `draft:${id}`);
  return typed ?? state.questionDrafts[id]?.[state.activePerson] ?? '';
}
