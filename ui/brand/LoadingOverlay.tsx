import { createContext, type ReactNode, useContext } from 'react';
import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { Card } from '@/ui/kit/Card';
import { C } from '@/ui/tokens';
import { BrowserBackActive, useBrowserBack } from '@/ui/viewport/useBrowserBack';
import { ConnectionMark } from './ConnectionMark';

/** Whether an overlay further out is visible: of several, only the outermost draws its cover. */
const Covered = createContext(false);

type Props = {
  visible: boolean;
  children?: ReactNode;
  /** Hides the children completely behind the application's mark. At the start, they show nothing of interest yet. */
  startup?: boolean;
  /** Stands on the cover in place of the sign that something loads, such as when it couldn't be loaded. */
  content?: ReactNode;
};

/** Covers its children while something essential loads. They stay mounted and go on working. */
export function LoadingOverlay({ visible, children, startup = false, content }: Props) {
  const covered = useContext(Covered);
  const backActive = useContext(BrowserBackActive);
  const shown = visible && !covered;
  useBrowserBack(shown, stay);

  return (
    <View style={styles.fill}>
      <View style={[styles.fill, visible && styles.untouchable]} aria-hidden={visible || undefined}>
        <BrowserBackActive value={backActive && !visible}>
          <Covered value={covered || visible}>{children}</Covered>
        </BrowserBackActive>
      </View>
      {shown && <Cover startup={startup} content={content} />}
    </View>
  );
}

function Cover({ startup, content }: Pick<Props, 'startup' | 'content'>) {
  if (startup && !content) {
    return (
      <View
        accessible
        role="progressbar"
        aria-label="Загружаем Kerno"
        aria-live="polite"
        style={[styles.cover, styles.startup]}
      >
        <ConnectionMark size={70} />
      </View>
    );
  }
  return (
    <View style={[styles.cover, styles.veil]}>
      {content ? (
        <Card style={styles.card}>{content}</Card>
      ) : (
        <View accessible role="progressbar" aria-label="Загрузка" aria-live="polite">
          <Card style={styles.card}>
            <ActivityIndicator size="small" color={C.ink} />
          </Card>
        </View>
      )}
    </View>
  );
}

/** What the back key does while the overlay shows: it neither closes anything beneath nor leaves the application. */
const stay = () => {};

const styles = StyleSheet.create({
  fill: { flex: 1 },
  untouchable: { pointerEvents: 'none' },
  cover: { ...StyleSheet.absoluteFill, zIndex: 1, alignItems: 'center', justifyContent: 'center' },
  startup: { backgroundColor: C.paper },
  veil: { backgroundColor: 'rgba(23,21,22,.14)', padding: 24 },
  card: { maxWidth: 360, padding: 20, gap: 14 },
});
