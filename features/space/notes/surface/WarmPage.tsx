import { useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import type { NoteEditorConfig } from '@/features/space/notes/editorPage/messages';
import { pageFonts } from '@/features/space/notes/session/pageMedia';
import { outOfReach } from '@/platform/input/keyControl';
import { whenIdle } from '@/platform/running/whenIdle';
import { WaitingPage } from '@/platform/views/webPage';
import { nativeEditorHTML, PAGE_HANDLE, startOf } from './nativeEditorHTML';

/** In ms. The editor's page is loaded only after this pause, so as not to slow down what the person does first. */
const DELAY = 800;

/** Preloads an editor page out of sight: it takes long to start one, so the next note that is opened gets this one. */
export function WarmPage() {
  const [page, setPage] = useState<{ html: string; start: NoteEditorConfig } | null>(null);
  useEffect(() => {
    const warm = async () => {
      const config = { title: '', nodes: [], externalTitle: false, fontCSS: await pageFonts() };
      setPage({ html: nativeEditorHTML(config), start: startOf(config) });
    };
    return whenIdle(warm, DELAY);
  }, []);
  if (!page) return null;
  return (
    <View {...outOfReach(true)} style={styles.unseen}>
      <WaitingPage {...page} receiver={PAGE_HANDLE} />
    </View>
  );
}

const styles = StyleSheet.create({
  unseen: { position: 'absolute', width: 1, height: 1, opacity: 0, pointerEvents: 'none' },
});
