// What the phone's own modules say in screen tests. Only what lies below platform/ is made up, so that every screen
// can be mounted as it is. A test that needs another answer says `jest.mocked(…).mockResolvedValueOnce(…)`.

// No keyboard is open, nothing covers the screen's edges, and the person is looking.
jest.mock('react-native-keyboard-controller', () => {
  const controller = require('react-native-keyboard-controller/jest');
  // The package's own stand-ins are no shared values: a worklet could not read them.
  const { makeMutable } = require('react-native-reanimated');
  controller.useReanimatedKeyboardAnimation.mockReturnValue({
    height: makeMutable(0),
    progress: makeMutable(0),
  });
  return controller;
});
jest.mock(
  'react-native-safe-area-context',
  () => require('react-native-safe-area-context/jest/mock').default,
);
require('react-native').AppState.currentState = 'active';

// What a worklet hands back comes a moment after the press that began it, when the test's own `act` is over. So it
// gets an `act` of its own.
jest.mock('react-native-worklets/lib/module/threads', () => {
  const threads = jest.requireActual('react-native-worklets/lib/module/threads');
  const { act } = require('react');
  return {
    ...threads,
    scheduleOnRN: (work, ...values) =>
      threads.scheduleOnRN(() =>
        globalThis.IS_REACT_ACT_ENVIRONMENT ? act(() => void work(...values)) : work(...values),
      ),
  };
});

// The preset's loader takes callbacks, where Android's answers with a promise.
jest.mock('react-native/Libraries/Image/NativeImageLoaderAndroid', () => ({
  __esModule: true,
  default: { getSize: async () => ({ width: 320, height: 240 }), prefetchImage: async () => true },
}));

// The cloud client asks for a `WebSocket` when it is made. This one never connects.
globalThis.WebSocket ??= class extends EventTarget {
  close() {}
};

jest.mock('expo-sqlite/kv-store', () => require('@/platform/testing/phone/stores').keyValueStore);
jest.mock('expo-secure-store', () => require('@/platform/testing/phone/stores').secureStore);
jest.mock('expo-notifications', () => require('@/platform/testing/phone/services').notifications);
jest.mock('expo-speech', () => require('@/platform/testing/phone/services').speech);
jest.mock('expo-keep-awake', () => require('@/platform/testing/phone/services').screen);
jest.mock('expo-location', () => require('@/platform/testing/phone/services').location);
jest.mock('expo-document-picker', () => require('@/platform/testing/phone/services').documentPicker);
jest.mock('expo-intent-launcher', () => require('@/platform/testing/phone/services').intentLauncher);
jest.mock('react-native-webview', () => require('@/platform/testing/phone/WebView'));
// These packages stay as they are, hooks included: only their native half is made up. The package for files brings
// its own made-up half, which keeps them in memory.
jest.mock('@/node_modules/expo-asset/build/ExpoAsset', () => ({
  downloadAsync: async () => 'file:///mock/cache/asset',
}));
jest.mock('expo-audio/build/AudioModule', () => require('@/platform/testing/phone/audio').audioModule);

// The network never changes.
jest.mock('expo-network', () => require('@/platform/testing/phone/services').network);

// Tests know no `import()`. A phone has the whole application in one file, and answers as soon.
jest.mock('@/shell/pairedParts', () => ({ loadPairedParts: async () => require('@/shell/PairedApp') }));
