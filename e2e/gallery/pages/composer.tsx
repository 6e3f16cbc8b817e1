/*
 * Puts the parts of the message composer together as a small working dialogue that is kept in
 * memory. Text, voice, drawings and attachments all end in `send`, which adds a message to `sent`,
 * and the list draws whichever parts that message has. One value, `open`, decides which sheet is
 * visible, and it also switches off voice recording and playback meanwhile. `Composer` supplies
 * the pair and the swipe back, and `Desk` holds the rest.
 */
import { useState } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { useSharedValue } from 'react-native-reanimated';
import type { ChatMessage } from '@/domain/records/dialogue';
import { MadeUpPair } from '@/e2e/gallery/MadeUpPair';
import { fileSizeLabel, locationURL } from '@/features/dialogue/composer/attachmentRules';
import { ChatAttachments } from '@/features/dialogue/composer/ChatAttachments';
import { ChatSparkControl } from '@/features/dialogue/composer/ChatSparkControl';
import { ChatVoiceComposer } from '@/features/dialogue/composer/ChatVoiceComposer';
import { ComposerButton } from '@/features/dialogue/composer/ComposerButton';
import { ComposerPill } from '@/features/dialogue/composer/ComposerPill';
import { DrawingComposer } from '@/features/dialogue/composer/DrawingComposer';
import { DrawingViewer } from '@/features/dialogue/composer/DrawingViewer';
import { MoodSheet } from '@/features/dialogue/moods/MoodSheet';
import { PartnerMoodSheet } from '@/features/dialogue/moods/PartnerMoodSheet';
import { SwipeBack } from '@/features/dialogue/SwipeBack';
import { VoiceMessage } from '@/features/dialogue/voice/VoiceMessage';
import { VoicePlayerProvider } from '@/media/voice/VoicePlayerProvider';
import { DialogueBackground } from '@/ui/icons/DialogueBackground';
import { Button } from '@/ui/kit/Button';
import { GlassInput } from '@/ui/kit/GlassInput';
import { Photo } from '@/ui/kit/Photo';
import { Txt } from '@/ui/kit/Txt';
import { C, text } from '@/ui/tokens';

/** The field and buttons with which people write in the dialogue, and their sheets. What they send shows as a list. */
export default function Composer() {
  // Created here, above `Desk`, because `SwipeBack` takes the shared value as a prop. A change to
  // it doesn't render the page again.
  const offset = useSharedValue(0);
  return (
    <MadeUpPair>
      <SwipeBack
        active
        offset={offset}
        onBack={() => {
          // Going back clears the part of the address after `#`, where the name of the page
          // stands.
          location.hash = '';
        }}
      >
        <Desk />
      </SwipeBack>
    </MadeUpPair>
  );
}

/**
 * Keeps the state of the whole desk, so a reload or a return to the page starts with an empty
 * list.
 */
function Desk() {
  const [sent, setSent] = useState<ChatMessage[]>([]);
  const [typed, setTyped] = useState('');
  // A name stands for a sheet, and a message stands for the viewer of its drawing, which is why
  // `typeof open === 'object'` is the test below. Since there is one value, two sheets can't be
  // open together: choosing to draw replaces 'attachments' with 'drawing'.
  const [open, setOpen] = useState<'attachments' | 'drawing' | 'mood' | 'partner' | ChatMessage>();
  // True while the voice composer reports that it is in use. Voice messages in the list are
  // inactive then, as they are under an open sheet.
  const [engaged, setEngaged] = useState(false);
  // The mascot shows until the control reports that it has docked, and a press on the control
  // brings it back.
  const [docked, setDocked] = useState(false);
  const close = () => setOpen(undefined);
  // The id is the length of the list before the message: '0' for the first, '1' for the second.
  // That stays unique because nothing is removed from the list. `extras` comes last, so a given
  // text replaces the empty one. The updater form keeps both messages, with different ids, when
  // two are sent in one event.
  const send = (extras: Partial<ChatMessage>) =>
    setSent((before) => [
      ...before,
      { id: `${before.length}`, from: 'me', text: '', time: '21:04', ...extras },
    ]);

  // The list tests each part of a message separately, so a drawing with a caption shows its button
  // and its text in one bubble. An empty text draws nothing.
  return (
    <View style={styles.page}>
      <DialogueBackground />
      <ScrollView contentContainerStyle={styles.list}>
        <Button compact variant="secondary" title="Моё настроение" onPress={() => setOpen('mood')} />
        <Button compact variant="secondary" title="Настроение Олега" onPress={() => setOpen('partner')} />
        {sent.map((message) => (
          <View key={message.id} testID="sent" style={styles.bubble}>
            {message.voice && (
              <VoicePlayerProvider active={!open && !engaged}>
                <VoiceMessage voice={message.voice} message={message} />
              </VoicePlayerProvider>
            )}
            {message.imageUri && <Photo uri={message.imageUri} style={styles.photo} />}
            {message.drawing && (
              <Button variant="ghost" title="Открыть рисунок" onPress={() => setOpen(message)} />
            )}
            {message.file && <Txt>{`${message.file.name}, ${fileSizeLabel(message.file.size)}`}</Txt>}
            {message.location && <Txt>{locationURL(message.location)}</Txt>}
            {message.text !== '' && <Txt>{message.text}</Txt>}
          </View>
        ))}
      </ScrollView>
      <View style={styles.dock}>
        <ChatVoiceComposer
          active={!open}
          hasText={typed.trim() !== ''}
          onTextSend={() => {
            // Sends the text just as typed, with its outer spaces. Trimming serves only to decide
            // `hasText`, so a field with nothing but spaces counts as empty.
            send({ text: typed });
            setTyped('');
          }}
          onSend={(voice) => send({ voice })}
          onEngagedChange={setEngaged}
        >
          <ChatSparkControl
            dockReady
            showMascot={!docked}
            onDocked={() => setDocked(true)}
            onPress={() => setDocked(false)}
          />
          <ComposerButton icon="plus" label="Прикрепить к сообщению" onPress={() => setOpen('attachments')} />
          <ComposerPill>
            <GlassInput aria-label="Сообщение" value={typed} onChangeText={setTyped} style={styles.field} />
          </ComposerPill>
        </ChatVoiceComposer>
      </View>
      <DrawingComposer
        visible={open === 'drawing'}
        onClose={close}
        onSend={(drawing, caption) => {
          // The caption travels as the text of the same message, so an empty caption leaves the
          // drawing alone in its bubble.
          send({ drawing, text: caption });
          close();
        }}
      />
      <PartnerMoodSheet visible={open === 'partner'} onClose={close} onAddSpark={close} />
      <MoodSheet visible={open === 'mood'} onClose={close} />
      <ChatAttachments
        visible={open === 'attachments'}
        onClose={close}
        onSend={send}
        onDraw={() => setOpen('drawing')}
        onNote={() => send({ text: 'Заметка' })}
        onWish={() => send({ text: 'Желание' })}
      />
      {typeof open === 'object' && <DrawingViewer paths={open.drawing ?? []} onClose={close} />}
    </View>
  );
}

/**
 * `minWidth: 0` lets the field become narrower than its content in the browser. Otherwise a long
 * text could push the buttons beside it out of the dock.
 */
const styles = StyleSheet.create({
  page: { flex: 1 },
  list: { gap: 8, padding: 14 },
  bubble: {
    alignSelf: 'flex-end',
    maxWidth: '85%',
    padding: 8,
    borderRadius: 18,
    backgroundColor: C.orangeLight,
  },
  photo: { width: 120, height: 120, borderRadius: 12 },
  dock: { padding: 12 },
  field: { ...text(15), flex: 1, minWidth: 0, paddingHorizontal: 14 },
});
