/*
 * Draws one moment of the timeline as a card: a heading if it has a title, the gallery, then the
 * rows of answers. `storyMedia` and `answerRows` share the answers out between them, so a photo
 * that answers a question appears among the pictures and gets no row. The card holds no state of
 * its own. Opening, replying and deleting go up through the callbacks of `StorySetting`.
 */
import { StyleSheet, View } from 'react-native';
import { useGenderText } from '@/cloud/account/useGenderText';
import type { SavedMoment } from '@/domain/records/moments';
import type { Person } from '@/domain/records/pairState';
import type { TimelineMoment } from '@/domain/space/moments';
import { QuietCardFinish } from '@/ui/glass/QuietCardFinish';
import { CircleButton } from '@/ui/kit/CircleButton';
import { InlineAction } from '@/ui/kit/InlineAction';
import { Txt } from '@/ui/kit/Txt';
import { Pressable } from '@/ui/motion/Pressable';
import { NotSaved } from '@/ui/sync/NotSaved';
import { C } from '@/ui/tokens';
import { Answer, AnswerName } from './Answer';
import { Gallery, type Hold } from './Gallery';
import { type AlbumEntry, answerEntry, answerRows, type Names, storyMedia } from './story';

/** What all cards of a timeline have in common. */
export type StorySetting = {
  person: Person;
  names: Names;
  /**
   * Shown in gold above the question. If it is undefined, that line is left out.
   */
  occasionOf: (saved: SavedMoment) => string | undefined;
  coverHeight: number;
  /**
   * Gets the whole gallery of the moment, or a list of one when a photo inside an answer row is
   * opened.
   */
  onOpen: (entries: AlbumEntry[]) => void;
  /**
   * Like `onDelete`, it takes the id of the saved moment, not that of the timeline moment around
   * it.
   */
  onReply: (savedId: string) => void;
  onDelete: (savedId: string) => void;
};

/**
 * Shared by the card, its finish and the highlight, so that their corners coincide.
 */
const RADIUS = 22;

type Props = { moment: TimelineMoment; setting: StorySetting; highlighted: boolean };

/** One moment: its pictures, and what the two have said of it. A long press asks whether to delete a saved one. */
export function StoryCard({ moment, setting, highlighted }: Props) {
  const { saved } = moment;
  const media = storyMedia(moment, setting.names);
  // A saved moment without pictures has no album, in which it could be deleted. So its card has a button for that.
  const bare = saved && media.length === 0;
  // For a moment that isn't saved, `onLongPress` is undefined and holding does nothing. The
  // gallery gets the same object as the card, so holding either follows one rule.
  const hold: Hold = { delayLongPress: 500, onLongPress: saved && (() => setting.onDelete(saved.id)) };
  // The outer Pressable only listens for the long press. With `accessible` on, a screen reader
  // would take the card for a single element and the buttons inside couldn't be reached one by
  // one.
  return (
    <Pressable
      {...hold}
      accessible={false}
      tabIndex={-1}
      testID="story-card"
      style={[styles.card, bare && styles.bare]}
    >
      {saved?.title && (
        <View style={styles.heading}>
          {saved.source.kind === 'wish' && (
            <Txt size={12} weight="semi" color={C.gold}>
              Сбылось
            </Txt>
          )}
          <Txt size={21} weight="serif" style={styles.title}>
            {saved.title}
          </Txt>
        </View>
      )}
      <Gallery media={media} height={setting.coverHeight} hold={hold} onOpen={() => setting.onOpen(media)} />
      {saved && <Answers saved={saved} setting={setting} />}
      {bare && (
        <View style={styles.remove}>
          <CircleButton
            icon="trash-2"
            size={32}
            iconSize={16}
            label="Удалить момент"
            background="transparent"
            color={C.muted}
            onPress={() => setting.onDelete(saved.id)}
          />
        </View>
      )}
      <NotSaved records={recordsOf(moment)} style={styles.problem} />
      <QuietCardFinish radius={RADIUS} />
      {highlighted && <View testID="story-highlight" style={styles.highlight} />}
    </Pressable>
  );
}

/**
 * The keys under which `NotSaved` looks for trouble. A saved moment `s` with a memory `a` sent as
 * message `m` gives `saved-moment:s`, `memory:a` and `message:m`. Covers and answer photos add no
 * keys, since only the moment's memories are read.
 */
const recordsOf = ({ saved, media }: TimelineMoment) => [
  ...(saved ? [`saved-moment:${saved.id}`] : []),
  ...media.flatMap(({ id, sourceMessageId }) => [`memory:${id}`, `message:${sourceMessageId}`]),
];

function Answers({ saved, setting }: { saved: SavedMoment; setting: StorySetting }) {
  const rows = answerRows(saved);
  const occasion = setting.occasionOf(saved);
  // Called before the early return because React needs the same hooks in the same order on each
  // render.
  const worded = useGenderText();
  // A paired moment passes even without rows: if both have answered a question by photo, the
  // question still belongs under the pictures.
  if (!saved.paired && !rows.length) return null;
  // The partner's row gets a dividing line if the moment is paired or `me` has answered. In an
  // unpaired moment where only the partner has written, it goes without.
  return (
    <View style={styles.answers}>
      {saved.question && saved.source.kind !== 'own' ? (
        <View style={styles.question}>
          {occasion && (
            <Txt size={12} weight="semi" color={C.gold}>
              {occasion}
            </Txt>
          )}
          <Txt size={17} weight="serif" color={C.sageDark}>
            {worded(saved.question)}
          </Txt>
        </View>
      ) : null}
      {rows.map((person) => (
        <View
          key={person}
          style={person === 'partner' && (saved.paired || Boolean(saved.answers.me)) && styles.ruled}
        >
          <AnswerRow saved={saved} of={person} setting={setting} />
        </View>
      ))}
    </View>
  );
}

function AnswerRow({ saved, of, setting }: { saved: SavedMoment; of: Person; setting: StorySetting }) {
  const name = setting.names[of];
  const answer = saved.answers[of];
  if (answer) {
    return (
      <Answer
        name={name}
        value={answer}
        onOpen={(uri) => setting.onOpen([answerEntry(saved, of, uri, name)])}
      />
    );
  }
  // `answerRows` lets somebody without an answer through only in a paired moment that isn't made
  // from a question. There the other person's row just says that the answer is awaited, and one's
  // own offers to add it.
  if (of !== setting.person) return <Txt size={13} color={C.muted}>{`${name} · пока без ответа`}</Txt>;
  return (
    <>
      <AnswerName name={name} />
      <InlineAction title="Добавить свой ответ" onPress={() => setting.onReply(saved.id)} />
    </>
  );
}

/**
 * The button of a bare card is 32 wide and sits 4 from the edge, hence the padding of 36 that
 * keeps the title from running under it. The highlight lies over the whole card, so it must let
 * presses through.
 */
const styles = StyleSheet.create({
  card: { borderRadius: RADIUS, overflow: 'hidden', backgroundColor: C.card, cursor: 'auto' },
  bare: { paddingRight: 36 },
  remove: { position: 'absolute', top: 4, right: 4 },
  heading: { gap: 2, padding: 16 },
  title: { lineHeight: 27 },
  answers: { gap: 12, padding: 16 },
  question: { gap: 2 },
  problem: { paddingHorizontal: 16, paddingVertical: 12 },
  ruled: { paddingTop: 12, borderTopWidth: StyleSheet.hairlineWidth, borderTopColor: C.line },
  highlight: {
    ...StyleSheet.absoluteFill,
    pointerEvents: 'none',
    borderRadius: RADIUS,
    borderWidth: 1.5,
    borderColor: C.gold,
  },
});
