/*
 * Shows an entry to the questionnaire in one of four looks and, unless the parent handles the
 * press, runs the sheets behind it. The path goes from the card to the questionnaire, then to the
 * mood sheet if today's mood is missing, and at last to `onCollection`. The two open flags are
 * kept with `usePlace`, and closing at any point ends the path without the collection.
 */
import { type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { useAccount } from '@/cloud/account/useAccount';
import { myNuancesGameId, myNuancesSubtitle, myNuancesTitle } from '@/domain/questionnaire/questionnaire';
import { ActivityTextTile } from '@/features/activities/tiles/ActivityTextTile';
import { ActivityCollectionListItem } from '@/features/catalogue/collections/ActivityCollectionListItem';
import { MoodSheet } from '@/features/dialogue/moods/MoodSheet';
import { usePlace } from '@/platform/views/coveringWindows';
import { currentMood } from '@/store/moods/currentMood';
import { useApp } from '@/store/storeContext';
import { Icon } from '@/ui/icons/Icon';
import { Button } from '@/ui/kit/Button';
import { Card } from '@/ui/kit/Card';
import { Row } from '@/ui/kit/Row';
import { Txt } from '@/ui/kit/Txt';
import { C } from '@/ui/tokens';
import { MyNuancesSheet } from './MyNuancesSheet';

/**
 * If several flags are set, `firstTask` wins over `list`, and `list` over `tile`. Without any, a
 * plain pressable card is drawn. The list look ignores `style`.
 */
type Looks = { tile?: boolean; list?: boolean; firstTask?: boolean; style?: StyleProp<ViewStyle> };

type Props = Looks & {
  /** Called when the card is pressed. Without it, the card opens the questionnaire itself. */
  onOpen?: () => void;
  /** Called at the end of the questionnaire, to open the cards selected for today. */
  onCollection: () => void;
};

/**
 * Gives the questionnaire the shape of a collection, so that the shared list item and tile can
 * draw it. `count` matches its three questions.
 */
const collection = { id: myNuancesGameId, title: myNuancesTitle, count: 3, cover: { icon: 'feather' } };

/** The card that opens the questionnaire «Мои тонкости». */
export function MyNuancesCard({ onOpen, onCollection, ...looks }: Props) {
  // A given `onOpen` replaces the setter completely, so a press then leaves this flag alone and
  // the parent has to show the questionnaire.
  const [open, setOpen] = usePlace('own questionnaire', false);
  return (
    <>
      <Entry {...looks} onOpen={onOpen ?? (() => setOpen(true))} />
      {open && <OwnSheets onClose={() => setOpen(false)} onCollection={onCollection} />}
    </>
  );
}

function Entry({ tile, list, firstTask, style, onOpen }: Looks & { onOpen: () => void }) {
  // Needed just for the subtitle of the plain card. It may be undefined while there is no account
  // snapshot.
  const gender = useAccount().snapshot?.profile?.gender;
  // Here the button takes the press, not the whole card as in the plain look.
  if (firstTask) {
    return (
      <Card style={[styles.panel, style]}>
        <Heading line="Три вопроса: что помогает, что мешает и что нравится делать вместе." />
        <Button compact title="Начать" onPress={onOpen} />
      </Card>
    );
  }
  if (list) return <ActivityCollectionListItem collection={collection} icon="heart" onOpen={onOpen} />;
  if (tile) return <ActivityTextTile collection={collection} tone="#C0DCC8" onOpen={onOpen} style={style} />;
  return (
    <Card onPress={onOpen} style={style}>
      <Row style={styles.panel}>
        <Heading line={myNuancesSubtitle(gender)} />
        <Icon name="chevron-right" color={C.muted} />
      </Row>
    </Card>
  );
}

function Heading({ line }: { line: string }) {
  return (
    <View style={styles.heading}>
      <Txt size={20} weight="serif">
        {myNuancesTitle}
      </Txt>
      <Txt color={C.muted}>{line}</Txt>
    </View>
  );
}

/** The questionnaire. After it, the person is asked for their mood if they haven't told it today. */
function OwnSheets({ onClose, onCollection }: { onClose: () => void; onCollection: () => void }) {
  const { state } = useApp();
  // Used as the sheet's key: when another user signs in, the questionnaire is mounted anew and
  // doesn't carry over the previous user's component state.
  const userId = useAccount().session?.user.id;
  const [asksMood, setAsksMood] = usePlace('mood after the questionnaire', false);
  // Closes the questionnaire's flag first and then opens the collection, so the two don't stay
  // open over each other.
  const finish = () => {
    onClose();
    onCollection();
  };
  // Takes the place of the questionnaire instead of lying above it. Dismissing the mood sheet
  // calls `onClose` alone, so the collection opens after "done" but not after a cancel.
  if (asksMood) return <MoodSheet visible doneLabel="Открыть подборку" onDone={finish} onClose={onClose} />;
  return (
    <MyNuancesSheet
      key={userId}
      onClose={onClose}
      onContinue={() => (currentMood(state, state.activePerson) ? finish() : setAsksMood(true))}
    />
  );
}

/**
 * The heading grows to push the chevron to the edge, and shrinks so that a long subtitle wraps
 * instead of pushing it out.
 */
const styles = StyleSheet.create({
  panel: { gap: 14, padding: 18 },
  heading: { flexGrow: 1, flexShrink: 1, gap: 4 },
});
