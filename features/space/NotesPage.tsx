import { FlatList, StyleSheet, View } from 'react-native';
import { collectEntries } from '@/domain/space/sharedRecords';
import { useApp } from '@/store/storeContext';
import { NoteCard } from './NoteCard';
import { WarmPage } from './notes/surface/WarmPage';
import { EmptyPage } from './page/EmptyPage';
import { usePageScroll } from './page/usePageScroll';
import type { SpaceMachine } from './spaceMachine';

/** The notes and lists that this person may read, the newest first. */
export function NotesPage({ space, visited }: { space: SpaceMachine; visited: boolean }) {
  const { activePerson, notes } = useApp().state;
  const readable = collectEntries({ activePerson, notes, wishes: [], memories: [] }).flatMap((entry) =>
    entry.kind === 'note' || entry.kind === 'list' ? entry.value : [],
  );
  const page = usePageScroll();
  return (
    <>
      <FlatList
        {...page}
        data={readable}
        // Draws the notes that fit the screen at once. The others follow in small portions, so no press has to wait.
        initialNumToRender={4}
        maxToRenderPerBatch={4}
        windowSize={5}
        renderItem={({ item }) => <NoteCard note={item} onOpen={space.openNote} onCheck={space.checkNote} />}
        ItemSeparatorComponent={Gap}
        ListEmptyComponent={
          <EmptyPage
            title="Что хочешь записать?"
            line="Сохрани мысль, список или план."
            action="Создать заметку"
            onPress={() => space.openAdd('note')}
          />
        }
      />
      {visited && <WarmPage />}
    </>
  );
}

const Gap = () => <View style={styles.gap} />;

const styles = StyleSheet.create({ gap: { height: 10 } });
