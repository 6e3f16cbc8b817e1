import { type Ref, useEffect, useImperativeHandle, useRef, useState, useSyncExternalStore } from 'react';
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import type { FromPage, ToPage } from '@/features/space/notes/editorPage/messages';
import { useLatest } from '@/platform/running/useLatest';
import { WebPage } from '@/platform/views/webPage';
import type { WebPageHandle } from '@/platform/views/webPageTypes';
import { Button } from '@/ui/kit/Button';
import { Txt } from '@/ui/kit/Txt';
import { C } from '@/ui/tokens';
import type { PageStart } from './editorConfig';
import { PAGE_HANDLE } from './nativeEditorHTML';
import { createPageBridge } from './pageBridge';

export type NoteSurfaceHandle = {
  /** Messages that are sent before the page is ready are delivered once it is, in the same order. */
  send(message: ToPage): void;
  /** Takes the focus out of the page, and with it the keyboard. */
  blur(): void;
};

type Props = PageStart & { ref?: Ref<NoteSurfaceHandle>; onEvent: (message: FromPage) => void };

/**
 * The editor's page in its web view. `initial`, the note, and `sources`, its fonts and pictures, are read only at the
 * first render.
 */
export function RichNoteSurface({ ref, onEvent, ...start }: Props) {
  const tell = useLatest(onEvent);
  const [bridge] = useState(() => createPageBridge(start, tell));
  const {
    status,
    generation,
    html,
    start: config,
  } = useSyncExternalStore(bridge.view.subscribe, bridge.view.get);
  const page = useRef<WebPageHandle>(null);
  useImperativeHandle(ref, () => ({ send: bridge.send, blur: () => page.current?.blur() }), [bridge]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: each new page has to be attached anew
  useEffect(() => bridge.attach((json) => page.current?.deliver(json)), [bridge, generation]);

  const { keyboardVisible } = start;
  const { top, bottom } = start.contentInsets;
  useEffect(() => {
    bridge.send({ type: 'layout', top, bottom, keyboardVisible });
  }, [bridge, top, bottom, keyboardVisible]);

  return (
    <View style={styles.surface}>
      <WebPage
        key={generation}
        ref={page}
        title="Редактор заметки"
        html={html}
        receiver={PAGE_HANDLE}
        start={config}
        onMessage={bridge.receive}
        onFailure={bridge.fail}
      />
      {status !== 'ready' && (
        <View style={styles.cover}>
          {status === 'loading' ? (
            <ActivityIndicator aria-label="Загрузка" color={C.sageDark} />
          ) : (
            <>
              <Txt role="alert" size={16} color={C.muted}>
                Не удалось открыть редактор.
              </Txt>
              <Button title="Попробовать ещё раз" variant="secondary" onPress={bridge.retry} />
            </>
          )}
        </View>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  surface: { flex: 1 },
  cover: {
    ...StyleSheet.absoluteFill,
    alignItems: 'center',
    justifyContent: 'center',
    gap: 16,
    backgroundColor: C.paper,
  },
});
