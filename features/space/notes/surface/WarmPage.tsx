import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { pageFonts } from '@/features/space/notes/session/pageMedia';
import { outOfReach } from '@/platform/keyControl';
import { WebPage } from '@/platform/webPage';
import { whenIdle } from '@/platform/whenIdle';
import { nativeEditorHTML, PAGE_HANDLE } from './nativeEditorHTML';

/** By then whoever has come for something else is no longer waiting. */
const DELAY = 800;

/**
 * An editor that nobody sees. Pages run in a process of their own, which takes longer to start than the editor does:
 * while this one lives, a note finds it running.
 */
export function WarmPage() {
  const [html, setHtml] = useState('');
  useEffect(() => {
    const warm = async () => {
      const fontCSS = await pageFonts();
      setHtml(nativeEditorHTML({ title: '', nodes: [], externalTitle: false, fontCSS }));
    };
    return whenIdle(warm, DELAY);
  }, []);
  if (!html) return null;
  return (
    <View {...outOfReach(true)} style={styles.unseen}>
      <WebPage title="" html={html} receiver={PAGE_HANDLE} onMessage={ignore} onFailure={ignore} />
    </View>
  );
}

const ignore = () => {};

const styles = StyleSheet.create({
  unseen: { position: 'absolute', width: 1, height: 1, opacity: 0, pointerEvents: 'none' },
});
