/*
 * Lays out the card of an entry shared in a message: a tile on the left, and a title with an
 * excerpt beside it. `looks` holds the colours, corners and icon of each kind, and both components
 * read it, the card for its background and the tile for its shape and icon. The caller passes the
 * tile as `leading`, so it must give the same `kind` to both, or leave it out of both.
 */
import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import type { ChatMessage } from '@/domain/records/dialogue';
import { MessageStamp } from '@/features/dialogue/bubbles/MessageStamp';
import {
  CHAT_BUBBLE_INSET,
  CHAT_CONTENT_WIDTH,
  CHAT_TEXT_SIZE,
} from '@/features/dialogue/bubbles/messageLook';
import { LinearGradient } from '@/platform/screen/gradient';
import { Icon } from '@/ui/icons/Icon';
import { Row } from '@/ui/kit/Row';
import { Txt } from '@/ui/kit/Txt';
import { C } from '@/ui/tokens';
import { WishCardTexture } from './WishCardTexture';

/**
 * The side of the square tile. Whoever puts a picture into the tile needs it as well.
 */
export const SHARED_ENTRY_MEDIA_SIZE = 56;

/**
 * Notes and games share these colours and differ in corners and icon.
 */
const plain = { tint: ['rgba(210,176,164,.05)', 'transparent'], fill: 'rgba(210,176,164,.035)' } as const;

/**
 * The radius of a wish is half the side, 56 / 2 = 28, which makes its tile a circle.
 */
const looks = {
  note: { ...plain, radius: 11, icon: { name: 'file-text', size: 24, color: C.sageDark } },
  game: { ...plain, radius: 14, icon: { name: 'grid', size: 24, color: C.sageDark } },
  wish: {
    tint: ['rgba(180,100,129,.13)', 'rgba(180,100,129,.025)'],
    fill: 'rgba(220,173,189,.05)',
    radius: SHARED_ENTRY_MEDIA_SIZE / 2,
    icon: { name: 'heart', size: 26, color: '#D5A8B3' },
  },
} as const;

/**
 * Derived from the keys, so a new entry in `looks` is a new kind at once.
 */
type Kind = keyof typeof looks;

type Props = {
  title: string;
  excerpt: string;
  leading: ReactNode;
  /** The message whose time and delivery the card shows. */
  message?: ChatMessage;
  kind?: Kind;
  /**
   * Limits the title and the excerpt to one line each, in place of two each.
   */
  singleLine?: boolean;
};

/** A note, a wish or a game in a message. Its coloured background also fills the padding of the bubble around it. */
export function SharedEntryCard({
  title,
  excerpt,
  leading,
  message,
  kind = 'note',
  singleLine = false,
}: Props) {
  const lines = singleLine ? 1 : 2;
  // An excerpt of nothing but spaces counts as empty. The stamp then stands beside the title, as
  // there is no second line to hold it.
  const details = excerpt.trim();
  // Used in exactly one of two places below, always at the end of the last line of text. Without a
  // message there is no stamp.
  const stamp = message && <MessageStamp message={message} />;
  // The background is the first child, so the tile and the texts are painted over it.
  return (
    <Row style={styles.card}>
      <View aria-hidden style={styles.behind}>
        <LinearGradient
          colors={looks[kind].tint}
          start={{ x: 0, y: 0 }}
          end={{ x: 1, y: 1 }}
          style={StyleSheet.absoluteFill}
        />
        {kind === 'wish' && <WishCardTexture />}
      </View>
      {leading}
      <View style={styles.texts}>
        <View style={styles.line}>
          <Txt size={CHAT_TEXT_SIZE} weight="semi" lines={lines} style={styles.text}>
            {title}
          </Txt>
          {details === '' && stamp}
        </View>
        {details !== '' && (
          <View style={styles.line}>
            <Txt size={12} color={C.muted} lines={lines} style={styles.text}>
              {details}
            </Txt>
            {stamp}
          </View>
        )}
      </View>
    </Row>
  );
}

/** The tile beside an entry's text: its picture, or the icon of its kind. */
export function SharedEntryMedia({ kind = 'note', children }: { kind?: Kind; children?: ReactNode }) {
  // Any falsy child gives way to the icon, so a caller can pass `picture && …` without a check of
  // its own.
  const { radius, fill, icon } = looks[kind];
  return (
    <View style={[styles.tile, { borderRadius: radius, backgroundColor: fill }]}>
      {children || <Icon {...icon} />}
    </View>
  );
}

const styles = StyleSheet.create({
  card: { width: CHAT_CONTENT_WIDTH.entry, maxWidth: '100%', minHeight: 34, gap: 12 },
  behind: {
    position: 'absolute',
    top: -CHAT_BUBBLE_INSET,
    right: -CHAT_BUBBLE_INSET,
    bottom: -CHAT_BUBBLE_INSET,
    left: -CHAT_BUBBLE_INSET,
    pointerEvents: 'none',
  },
  texts: { flex: 1, minWidth: 0, gap: 3 },
  line: { flexDirection: 'row', alignItems: 'flex-end', gap: 8 },
  text: { flex: 1 },
  tile: {
    width: SHARED_ENTRY_MEDIA_SIZE,
    height: SHARED_ENTRY_MEDIA_SIZE,
    alignItems: 'center',
    justifyContent: 'center',
    overflow: 'hidden',
  },
});
