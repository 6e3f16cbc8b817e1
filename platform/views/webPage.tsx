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
      // An address that isn't on this list would go to the system's browser, and
      // `onShouldStartLoadWithRequest` wouldn't be asked.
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

/**
 * A page that nobody sees, and that stays mounted so that the next one opens sooner: Android ends the process for web
 * pages with the last of them, and starting it takes longer than loading a page.
 */
export const WaitingPage = (props: WaitingPageProps) => (
  <WebPage {...props} title="" onMessage={ignore} onFailure={ignore} />
);

const ignore = () => {};

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: 'transparent' },
});
