/*
 * Collects an answer in the form of a photo, a recording or a drawing, and hands it on as a
 * string. `useActivityMedia` captures, `onChange` keeps the result as a draft, and `onSubmit`
 * sends it. The draft in `value` decides what is drawn: the chosen photo, the voice control or the
 * buttons to pick one. Since capturing takes time, each job carries the `Step` it began with, so
 * that its result finds the right card.
 */
import { useContext, useEffect } from 'react';
import { StyleSheet, View } from 'react-native';
import { mediaAnswer, validActivityAnswer, withoutPhotoAnswer } from '@/domain/activities/answers';
import { ActivityVoiceControl } from '@/media/answers/ActivityVoiceControl';
import { useActivityMedia } from '@/media/answers/useActivityMedia';
import { isBeingSent, useMediaPreview } from '@/media/answers/useMediaPreview';
import { removeVoice } from '@/media/voice/voiceFiles';
import { useLatest } from '@/platform/running/useLatest';
import { useUnfinished } from '@/platform/views/coveringWindows';
import { ActivityMediaActive } from '@/ui/activity/activityContexts';
import { ActivityCircleAction } from '@/ui/kit/ActivityCircleAction';
import { Txt } from '@/ui/kit/Txt';
import { SyncContext } from '@/ui/sync/syncContext';
import { C } from '@/ui/tokens';
import { ActivityDrawingResponse } from './ActivityDrawingResponse';
import { ActivityTextResponse } from './ActivityTextResponse';
import { ChosenPhoto } from './ChosenPhoto';
import type { ResponseProps } from './responseProps';
import { useDeckLock } from './useDeckLock';

/**
 * The card for which a photo or recording is made, and the function that keeps the result as its draft. By the time the
 * result is ready, the person may have gone on to another card.
 */
type Step = { key: string; keep: (answer: string) => void };

/** The buttons with which a person answers by a photo, a recording or a drawing. */
export function ActivityMediaResponse(props: ResponseProps) {
  const { card, value, onChange, onSubmit, disabled = false, extraHeight = 0 } = props;
  const draftKey = props.draftKey ?? card.id;
  const active = useContext(ActivityMediaActive);
  // Holds the `onChange` of this render. A job that was started with it can still write to its own
  // card after the props have changed.
  const step: Step = { key: card.id, keep: onChange };
  const isShown = ({ key }: Step) => active && key === card.id;
  // A photo or recording that is ready only after the person has left the card goes into the draft of that card.
  const take = (from: Step, answer: string) => (isShown(from) ? onChange : from.keep)(answer);
  const capture = useActivityMedia(take, draftKey, active, take);
  const { recording, busy, playing } = capture;
  // Holds the deck while a recording runs or a file is being prepared, but only on the active
  // card.
  useDeckLock(active && (recording || busy));

  // During a new recording the old draft counts as absent, so neither its preview nor its length
  // is shown.
  const media = recording ? undefined : mediaAnswer(value);
  // Empty on an inactive card, so that it asks for no preview.
  const source = active && media ? media.uri : '';
  useUnfinished(() => active && !disabled && (recording || busy || media !== undefined));
  const preview = useMediaPreview(source);
  const pause = useLatest(() => capture.pause());
  // Does nothing when a source appears. It returns `pause` as the clean-up, so playback stops when
  // the source changes, the card becomes inactive or the component goes away.
  useEffect(() => (source ? pause : undefined), [source, pause]);

  const lockedOut = disabled || !active || busy;
  // A draft can be sent by the voice control only once its preview has an address.
  const ready = !lockedOut && preview.address !== '';
  // Unlike `take`, this also submits, so an answer from a card that is no longer shown is dropped
  // and not kept as a draft.
  const answerWith = useLatest((from: Step, answer: string) => {
    if (!isShown(from)) return;
    onChange(answer);
    onSubmit?.(answer);
  });
  const sync = useContext(SyncContext);
  // Clears the draft first, then resets the capture, and deletes the file last. Only voice files
  // are deleted here; a removed photo just leaves the answer.
  const remove = () => {
    onChange('');
    void capture.reset();
    // A recording that is being sent keeps its file: the outbox still has to upload that.
    if (media?.kind === 'voice' && !isBeingSent(sync.get().items, media.uri)) void removeVoice(media);
  };
  // Checks the answer against the card again, since the photo view gets this function even when
  // the draft isn't ready. Playback is paused before the answer goes out.
  const send = () => {
    if (lockedOut || !validActivityAnswer(card, value)) return;
    capture.pause();
    onSubmit?.(value);
  };

  // This return has to stay below all the hooks, because React needs them called in the same order
  // on each render. The key gives every draft a canvas state of its own.
  if (card.drawing) {
    return (
      <ActivityDrawingResponse
        key={draftKey}
        draftKey={draftKey}
        existingAnswer={media?.kind === 'photo' ? value : undefined}
        imageUri={preview.address}
        disabled={lockedOut}
        onSave={(answer) => answerWith(step, answer)}
      />
    );
  }

  // Makes the button for the gallery or the camera: small ones at the sides of the voice control,
  // large ones when photos are the only choice.
  const photoSource = (camera: boolean, size: number) => (
    <ActivityCircleAction
      icon={camera ? 'camera' : 'image'}
      label={camera ? 'Камера' : 'Галерея'}
      size={size}
      disabled={lockedOut}
      onPress={() => capture.pick(step, camera)}
    />
  );
  const offersBoth = card.answerFormat === 'photo-or-voice';
  // The ways to answer without media show only in this state, so they can't compete with a
  // recording or a chosen file.
  const isEmpty = !recording && !media;
  // An error of the capture comes before one of the preview.
  const error =
    capture.error || (preview.failed && 'Файл недоступен. Попробуй выбрать или записать ещё раз.');
  return (
    <View style={styles.column}>
      {media?.kind === 'photo' ? (
        <ChosenPhoto
          key={source}
          card={card}
          photo={media}
          address={preview.address}
          extraHeight={extraHeight}
          disabled={lockedOut}
          onChange={onChange}
          onRemove={remove}
          onSend={onSubmit && send}
        />
      ) : offersBoth || card.answerFormat === 'voice' ? (
        <ActivityVoiceControl
          recording={recording}
          playing={playing}
          busy={busy}
          disabled={disabled || !active}
          hasDraft={media !== undefined}
          seconds={recording ? capture.seconds : playing ? capture.currentTime : (media?.seconds ?? 0)}
          onRecord={() => capture.record(step)}
          onStop={(keep) => capture.stop(keep)}
          onPlay={() => {
            // Until the preview has an address, a press on play does nothing.
            if (preview.address) void capture.play(preview.address);
          }}
          onRemove={remove}
          onSend={onSubmit && ready ? send : undefined}
          idleLeft={offersBoth ? photoSource(false, 44) : undefined}
          idleRight={offersBoth ? photoSource(true, 44) : undefined}
        />
      ) : (
        <View style={styles.row}>
          {photoSource(false, 76)}
          {photoSource(true, 76)}
        </View>
      )}
      {isEmpty && card.optionalMedia && (
        <View style={styles.row}>
          <ActivityCircleAction
            icon="minus-circle"
            label={withoutPhotoAnswer}
            showLabel
            size={44}
            disabled={lockedOut}
            onPress={() => answerWith(step, withoutPhotoAnswer)}
          />
        </View>
      )}
      {isEmpty && card.textAlternative && (
        <ActivityTextResponse
          placeholder="Или текстом…"
          value={value}
          onChange={onChange}
          onSubmit={onSubmit}
          disabled={lockedOut}
        />
      )}
      {error ? (
        <Txt role="alert" size={12} color={C.muted} style={styles.error}>
          {error}
        </Txt>
      ) : null}
    </View>
  );
}

const styles = StyleSheet.create({
  column: { gap: 6 },
  row: { flexDirection: 'row', justifyContent: 'center', gap: 18 },
  error: { textAlign: 'center' },
});
