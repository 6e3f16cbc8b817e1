import { useImperativeHandle, useRef } from 'react';
import { StyleSheet } from 'react-native';
import { KeyboardController } from 'react-native-keyboard-controller';
import { WebView } from 'react-native-webview';
import type { WaitingPageProps, WebPageProps } from './webPageTypes';

const BLANK = 'about:blank';

export function WebPage({ ref, title, html, receiver, onMessage, onFailure }: WebPageProps) {
  const view = useRef<WebView>(null);
  useImperativeHandle(ref, () => ({
    deliver: (json) => view.current?.injectJavaScript(`window.${receiver}.receive(${json});true;`),
    blur() {
      view.current?.injectJavaScript('document.activeElement.blur();true;');
      // React Native's own `dismiss` knows only its text fields.
      void KeyboardController.dismiss();
    },
  }));
  return (
    <WebView
      ref={view}
      aria-label={title}
      source={{ html, baseUrl: BLANK }}
      // What is not on this list would be handed to the system's browser, without the question below.
      originWhitelist={['*']}
      onShouldStartLoadWithRequest={({ url }) => url === BLANK}
      setSupportMultipleWindows={false}
      allowFileAccess={false}
      javaScriptEnabled
      scrollEnabled={false}
      bounces={false}
      overScrollMode="never"
      scalesPageToFit={false}
      textZoom={100}
      keyboardDisplayRequiresUserAction={false}
      automaticallyAdjustContentInsets={false}
      onMessage={(event) => onMessage(event.nativeEvent.data)}
      onError={onFailure}
      onRenderProcessGone={onFailure}
      onContentProcessDidTerminate={onFailure}
      style={styles.page}
    />
  );
}

/** The system ends the process of its pages with the last one, and takes longer to start it than to load a page. */
export const WaitingPage = (props: WaitingPageProps) => (
  <WebPage {...props} title="" onMessage={ignore} onFailure={ignore} />
);

const ignore = () => {};

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: 'transparent' },
});
