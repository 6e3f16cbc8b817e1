/*
 * Runs the draft hooks against a hand-made store given straight to `StoreContext`, with two maps
 * in place of the device's values and their listeners. The draft hook reads through
 * `useDeviceValue`, so a `set` has to call the listener before the hook shows the new text. One
 * listener per name is enough here, as one hook is rendered at a time.
 */
import { act, renderHook } from '@testing-library/react-native';
import { initialState } from './initialState';
import { type DeviceValues, type Store, StoreContext, useActivityDraft, useApp } from './storeContext';

test('screens need a store', () => {
  jest.spyOn(console, 'error').mockImplementation(() => {});
  expect(() => renderHook(useApp)).toThrow('AppProvider is missing');
});

test('a draft is what was typed last on this device, else what the pair state holds', () => {
  const values = new Map<string, string | null>();
  const listeners = new Map<string, () => void>();
  const deviceValues: DeviceValues = {
    get: (name) => values.get(name),
    set: (name, value) => {
      values.set(name, value);
      listeners.get(name)?.();
    },
    subscribe: (name, listener) => {
      listeners.set(name, listener);
      return () => listeners.delete(name);
    },
    load: async () => {},
  };
  const state = { ...initialState, questionDrafts: { q1: { me: 'Давно', partner: 'Чужое' } } };
  const store: Store = {
    state,
    deviceValues,
    dispatch: () => {},
    toast: () => {},
    toastMessage: null,
    resolveActivityAnswer: async (answer) => answer,
  };
  const wrapper = ({ children }: Pick<Parameters<typeof StoreContext.Provider>[0], 'children'>) => (
    <StoreContext.Provider value={store}>{children}</StoreContext.Provider>
  );

  const draft = renderHook(useActivityDraft, { wrapper, initialProps: 'q1' });
  expect(draft.result.current).toBe('Давно');
  // `??` passes over null and undefined but not an empty string, so a cleared field stays empty
  // instead of bringing 'Давно' back.
  act(() => deviceValues.set('draft:q1', ''));
  expect(draft.result.current).toBe('');
  act(() => deviceValues.set('draft:q1', null));
  expect(draft.result.current).toBe('Давно');
  draft.rerender('q2');
  expect(draft.result.current).toBe('');
  // A new id gives `useDeviceValue` a new `subscribe`, so React drops the listener of `draft:q1`.
  expect([...listeners.keys()]).toEqual(['draft:q2']);
  draft.unmount();
  expect(listeners.size).toBe(0);
});
