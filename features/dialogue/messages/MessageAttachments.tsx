/*
 * Draws the parts of a message that aren't plain text and also provides the plain text used in
 * bubbles. Each kind of content is turned into an element or into an empty value, and React skips
 * the empty ones, so a message with several kinds shows them together. Nothing here handles a
 * press on a file or a place: those are only drawn as rows.
 */
import { createElement, Fragment, type ReactNode } from 'react';
import { type StyleProp, StyleSheet, type TextStyle, View } from 'react-native';
import type { ContentKind } from '@/domain/dialogue/messageContent';
import type { ChatMessage } from '@/domain/records/dialogue';
import {
  CHAT_CONTENT_WIDTH,
  CHAT_TEXT_LINE_HEIGHT,
  CHAT_TEXT_SIZE,
} from '@/features/dialogue/bubbles/messageLook';
import { fileSizeLabel } from '@/features/dialogue/composer/attachmentRules';
import { SharedNoteCard } from '@/features/dialogue/sharedEntries/SharedNoteCard';
import { SharedWishCard } from '@/features/dialogue/sharedEntries/SharedWishCard';
import { VoiceMessage } from '@/features/dialogue/voice/VoiceMessage';
import { DrawingArtwork } from '@/media/drawing/DrawingArtwork';
import { PairPhoto } from '@/media/photos/PairPhoto';
import { Icon, type IconName } from '@/ui/icons/Icon';
import { Row } from '@/ui/kit/Row';
import { Txt } from '@/ui/kit/Txt';
import { C } from '@/ui/tokens';
import type { MessageRoutes } from './messageRoutes';
import { hasPhoto } from './messageSides';

/**
 * `showPhotoIn` receives the message's id together with the native view around the photo. That
 * view has `collapsable={false}`, because Android may otherwise flatten it away and leave nothing
 * to refer to.
 */
type Props = Pick<MessageRoutes, 'showPhotoIn'> & { message: ChatMessage };

/**
 * What a message contains beside words, one below the other. Photos, drawings, files and places have their size before
 * they have loaded, so the messages around don't move when they appear.
 */
export function MessageAttachments({ message, showPhotoIn }: Props) {
  const { id, imageKey, imageUri, drawing, voice, file, location, sharedNote, sharedWish } = message;
  // The order of the keys is the order on the screen, since `Object.values` keeps it. The `Record`
  // type demands an entry for every `ContentKind`, so a new kind doesn't compile until it is
  // handled here, if only with `null` like `imageKey`.
  const drawn: Record<ContentKind, ReactNode> = {
    voice: voice && <VoiceMessage voice={voice} message={message} />,
    imageUri: hasPhoto(message) && (
      <View ref={(view) => showPhotoIn(id, view)} collapsable={false} style={styles.photoBox}>
        <PairPhoto imageKey={imageKey} uri={imageUri} radius={12} />
      </View>
    ),
    // The key of a built-in photo. `imageUri` above shows that photo as well.
    imageKey: null,
    drawing: drawing && (
      <View style={styles.drawing}>
        <DrawingArtwork paths={drawing} />
      </View>
    ),
    file: file && <Attachment icon="file" title={file.name} detail={fileSizeLabel(file.size)} />,
    location: location && (
      <Attachment
        icon="map-pin"
        title="Геопозиция"
        detail={`${location.latitude.toFixed(5)}, ${location.longitude.toFixed(5)}`}
      />
    ),
    sharedNote: sharedNote && <SharedNoteCard note={sharedNote} message={message} />,
    sharedWish: sharedWish && <SharedWishCard wish={sharedWish} message={message} />,
  };
  // As separate arguments, and not in an array, the elements need no `key`.
  return createElement(Fragment, null, ...Object.values(drawn));
}

/**
 * A row for content that can't be previewed, such as a file with its size or a place with its
 * coordinates. Coordinates always have five decimals, so a latitude of 55.7 reads 55.70000.
 */
function Attachment({ icon, title, detail }: { icon: IconName; title: string; detail: string }) {
  return (
    <Row style={styles.attachment}>
      <Icon name={icon} size={24} color={C.sageDark} />
      <View style={styles.words}>
        <Txt size={CHAT_TEXT_SIZE} weight="semi" lines={2} style={styles.line}>
          {title}
        </Txt>
        <Txt size={10} color={C.muted}>
          {detail}
        </Txt>
      </View>
      <Icon name="external-link" size={15} color={C.muted} />
    </Row>
  );
}

/** Text in a bubble, without the message's time at its end. */
export function PlainText({ text, style }: { text: string; style?: StyleProp<TextStyle> }) {
  // The given style comes after the line height, so it can override it.
  return (
    <Txt size={CHAT_TEXT_SIZE} style={[styles.line, style]}>
      {text}
    </Txt>
  );
}

/**
 * The fixed heights of the photo and the drawing hold their space while they load: with its
 * margin, a photo takes 158 + 6 = 164 and a drawing 155 + 8 = 163. Without them, a late picture
 * would push the messages below it.
 */
const styles = StyleSheet.create({
  photoBox: { width: CHAT_CONTENT_WIDTH.media, maxWidth: '100%', height: 158, marginBottom: 6 },
  drawing: {
    width: CHAT_CONTENT_WIDTH.media,
    maxWidth: '100%',
    height: 155,
    marginBottom: 8,
    borderRadius: 15,
    overflow: 'hidden',
  },
  attachment: { gap: 10, minWidth: 170, maxWidth: 240, minHeight: 44, marginBottom: 4 },
  words: { flexGrow: 1, flexShrink: 1 },
  line: { lineHeight: CHAT_TEXT_LINE_HEIGHT },
});
