import { type Ref, useImperativeHandle } from 'react';
import { View, type ViewProps } from 'react-native';

/** What all web views have been told. */
export const webViewCommands = {
  injectJavaScript: jest.fn(),
  postMessage: jest.fn(),
  requestFocus: jest.fn(),
  reload: jest.fn(),
  stopLoading: jest.fn(),
};

/** Loads no page. A test speaks for it: `fireEvent(view, 'message', { nativeEvent: { data } })`. */
export function WebView({ ref, ...props }: ViewProps & { ref?: Ref<typeof webViewCommands> }) {
  useImperativeHandle(ref, () => webViewCommands);
  return <View testID="web-view" {...props} />;
}

export default WebView;
