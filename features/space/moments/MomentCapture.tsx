import { useEffect, useRef, useState, useSyncExternalStore } from 'react';
import { StyleSheet, View } from 'react-native';
import { useGenderText } from '@/cloud/account/useGenderText';
import { isPermanent } from '@/cloud/outbox/outboxItems';
import { authorName, persons } from '@/domain/pair/persons';
import type { MomentSource } from '@/domain/records/moments';
import type { DayStamp } from '@/domain/records/pairState';
import type { MomentPhoto } from '@/domain/space/moments';
import { KeepSheet } from '@/features/space/KeepSheet';
import { holdDraft } from '@/features/space/leftWords';
import { whenRead } from '@/host/device/deviceValues';
import { ActivityAnswer } from '@/media/answers/ActivityAnswer';
import { keepPhoto } from '@/media/photos/keepPhoto';
import { usePhotoPicker } from '@/media/photos/usePhotoPicker';
import { useLatest } from '@/platform/running/useLatest';
import { useUnfinished } from '@/platform/views/coveringWindows';
import { uid } from '@/store/newIds';
import { useApp } from '@/store/storeContext';
import { CelebrationConfetti } from '@/ui/icons/CelebrationConfetti';
import { Button } from '@/ui/kit/Button';
import { areaStyle, GlassInput } from '@/ui/kit/GlassInput';
import { Txt } from '@/ui/kit/Txt';
import { Sheet } from '@/ui/sheet/Sheet';
import type { SheetCloseHandle, SheetCloseProps } from '@/ui/sheet/useSheetClose';
import { fateOf, refusalOf } from '@/ui/sync/fate';
import { refusalReason } from '@/ui/sync/refusal';
import { sentOnceConnected, useSync } from '@/ui/sync/syncContext';
import { C } from '@/ui/tokens';
import { CapturePhotos } from './CapturePhotos';
import {
  type CaptureSubject,
  captureContent,
  confirmedMoment,
  earlierAnswer,
  momentIdOf,
  type PendingSave,
  saveOf,
} from './capture';
import { captureDraftKey, readCaptureDraft, writeCaptureDraft } from './captureDraft';
import { createPhotoTray } from './photoTray';

type Props = Pick<SheetCloseProps, 'onReturn'> & {
  visible: boolean;
  onClose: () => void;
  /** Called once the server has the moment. `onClose` follows. */
  onCaptured?: (day: DayStamp) => void;
  /** If given, confetti falls when the form opens, and again whenever this key changes. */
  completionKey?: string | number;
  /** What the moment is about. Without `source` and `answerOnlyId`, the form saves a new moment of the kind "own". */
  source?: MomentSource;
  /** The id of a saved moment that lacks this person's answer: then nothing else is asked for. */
  answerOnlyId?: string;
};

/**
 * The form that saves words and photos as a moment. It stays open until the server has them. Without a connection it
 * closes at once, and they are sent later.
 */
export function MomentCapture(props: Props) {
  const { activePerson } = useApp().state;
  const { visible, source, answerOnlyId } = props;
  return visible ? (
    <CaptureWithDraft key={JSON.stringify([activePerson, source, answerOnlyId])} {...props} />
  ) : null;
}

function CaptureWithDraft(props: Props) {
  const { source, answerOnlyId } = props;
  const { deviceValues } = useApp();
  const [subject] = useState<CaptureSubject>(() =>
    answerOnlyId ? { answerOnlyId } : { source: source ?? { kind: 'own', id: uid() } },
  );
  const draftKey = captureDraftKey(subject);
  const [loaded, setLoaded] = useState(deviceValues.get(draftKey) !== undefined);
  useEffect(() => {
    void whenRead(deviceValues, draftKey).then(() => setLoaded(true));
  }, [deviceValues, draftKey]);
  return loaded && <OpenCapture {...props} subject={subject} draftKey={draftKey} />;
}

type OpenProps = Props & { subject: CaptureSubject; draftKey: string };

function OpenCapture({ onClose, onCaptured, completionKey, draftKey, ...props }: OpenProps) {
  const { answerOnlyId } = props;
  const { state, dispatch, toast, deviceValues } = useApp();
  const [instead] = useState<CaptureSubject>(() => ({ source: { kind: 'own', id: uid() } }));
  const [wasThere] = useState(() => captureContent(state, props.subject) !== null);
  /** The partner has deleted the moment, or what it is about. What is written here can be saved as a new moment. */
  const gone = (wasThere || answerOnlyId !== undefined) && !captureContent(state, props.subject);
  const subject = gone ? instead : props.subject;
  const sync = useSync();
  const [draft] = useState(() => readCaptureDraft(deviceValues.get(draftKey)));
  const [earlier] = useState(() => earlierAnswer(state, props.subject));
  const [text, setText] = useState(draft?.text ?? earlier);
  const [pending, setPending] = useState<PendingSave | null>(null);
  const picker = usePhotoPicker('moment', draftKey);
  const [tray] = useState(() => createPhotoTray({ picker, keepPhoto }, draft?.photos));
  /** Why the last attempt to save has failed. */
  const [reason, setReason] = useState('');
  const { photos, busy, error } = useSyncExternalStore(tray.subscribe, tray.view);

  const sent = pending !== null;
  const [dropped, setDropped] = useState(false);
  const [askingAboutLost, setAskingAboutLost] = useState(false);
  const isChanged = !sent && (text !== earlier || photos.length > 0);
  useUnfinished(() => !sent && photos.length > 0);
  const keepDraft = useLatest((gathered: MomentPhoto[]) => {
    const left = sent || dropped ? { text: earlier, photos: [] } : { text, photos: gathered };
    writeCaptureDraft(deviceValues, draftKey, left, earlier);
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: every change of these is kept
  useEffect(() => keepDraft(photos), [text, photos, sent, dropped, keepDraft]);
  useEffect(() => () => tray.leave(keepDraft), [tray, keepDraft]);
  useEffect(() => holdDraft(draftKey), [draftKey]);

  const sheet = useRef<SheetCloseHandle>(null);
  const [savedOn, setSavedOn] = useState<DayStamp>();
  const fate = pending && !savedOn ? fateOf(saveOf(pending), sync) : undefined;
  const left = fate === 'overtaken';
  const confirmed = pending && !savedOn && confirmedMoment(sync.confirmedState, pending, left);
  if (confirmed) setSavedOn(confirmed.isoDate);
  const refusal = pending ? refusalOf(saveOf(pending), sync.items) : undefined;
  const waiting = fate === 'waiting';
  useEffect(() => {
    if (savedOn || waiting) sheet.current?.dismiss();
  }, [savedOn, waiting]);
  // After a permanent refusal the form can be changed again, for example to remove a photo whose file is gone from the
  // phone.
  if (isPermanent(refusal)) {
    setPending(null);
    setReason(`${refusalReason(refusal)}. Поправь и сохрани ещё раз.`);
  } else if (left && !savedOn && !confirmed) {
    setPending(null);
    setReason('Момент не сохранился: он изменился у партнёра. Всё, что было здесь, осталось.');
  }

  const content = captureContent(state, subject);
  const worded = useGenderText();
  const answer = content?.snapshot ? '' : text.trim();
  const refused = refusal !== undefined;
  // The moment of a wish that has come true can be saved without words and photos.
  const enough = Boolean(
    answer || content?.snapshot || photos.length || ('source' in subject && subject.source.kind === 'wish'),
  );

  const save = () => {
    if (pending) {
      // If this fails too, `refusalOf` finds the new refusal in the outbox, and the form shows it.
      sync.retry().catch(() => {});
      return;
    }
    setReason('');
    setPending({ id: momentIdOf(subject), answer, photoIds: photos.map(({ id }) => id) });
    if ('source' in subject) {
      dispatch({
        type: 'MOMENT_SAVE',
        source: subject.source,
        ...(!content?.snapshot && { answer, before: earlier }),
        photos,
      });
    } else dispatch({ type: 'MOMENT_ANSWER', id: subject.answerOnlyId, answer, before: earlier });
  };

  const lost = answerOnlyId
    ? 'Этого момента больше нет. Твой ответ можно сохранить как новый момент.'
    : 'Сюда ответ уже не добавить, но его можно сохранить как новый момент.';
  return (
    <Sheet
      visible
      title={worded(content?.question) || 'Момент'}
      closeHandle={sheet}
      beforeClose={(proceed) => {
        // If the moment is gone, no screen leads to its draft. So the person is asked whether to save what they wrote.
        if (gone && isChanged && enough) setAskingAboutLost(true);
        else proceed();
      }}
      onReturn={isChanged ? props.onReturn : undefined}
      onClose={() => {
        if (savedOn) onCaptured?.(savedOn);
        onClose();
        if (savedOn) toast('Момент сохранён.');
        else if (waiting) toast(`Момент сохранён. ${sentOnceConnected}.`);
      }}
      decoration={completionKey === undefined ? undefined : <CelebrationConfetti burstKey={completionKey} />}
    >
      <View style={styles.body}>
        {content?.snapshot &&
          persons.map((person) => {
            const given = content.answers?.[person];
            return given ? (
              <View key={person} style={styles.answer}>
                <Txt size={12} weight="semi" color={C.sageDark}>
                  {authorName(state, person)}
                </Txt>
                <ActivityAnswer value={given} person={person} />
              </View>
            ) : null;
          })}
        {/* What has been typed stays in sight when there is nothing to save it to any more. */}
        {(content ? !content.snapshot : text !== '') && (
          <GlassInput
            aria-label="Твой ответ о моменте"
            placeholder="Твой ответ..."
            multiline
            maxLength={3000}
            editable={!pending}
            value={text}
            onChangeText={setText}
            style={areaStyle}
          />
        )}
        {gone && <Txt color={C.muted}>{lost}</Txt>}
        {!content && (
          <Txt color={C.muted}>
            Этот момент пока недоступен. Парные ответы можно сохранить после раскрытия.
          </Txt>
        )}
        {!answerOnlyId && (
          <CapturePhotos
            photos={photos}
            busy={busy}
            locked={pending !== null}
            onPick={tray.pick}
            onRemove={tray.remove}
          />
        )}
        {error && <Problem text={error} />}
        {reason && <Problem text={reason} />}
        {refused && <Problem text="Не удалось сохранить. Ответ и фото остаются здесь; можно повторить." />}
        <Button
          prominent
          title={refused ? 'Повторить' : pending ? 'Сохраняем…' : 'Сохранить'}
          disabled={busy || !content || !enough || (pending !== null && !refused)}
          onPress={save}
        />
      </View>
      {askingAboutLost && (
        <KeepSheet
          title="Сохранить твой ответ?"
          text={lost}
          onKeep={save}
          onDrop={() => {
            setDropped(true);
            sheet.current?.dismiss();
          }}
          onClose={() => setAskingAboutLost(false)}
        />
      )}
    </Sheet>
  );
}

function Problem({ text }: { text: string }) {
  return (
    <Txt role="alert" size={13} color={C.ember}>
      {text}
    </Txt>
  );
}

const styles = StyleSheet.create({
  body: { gap: 18 },
  answer: { gap: 4 },
});
