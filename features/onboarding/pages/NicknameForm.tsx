import { type Ref, useEffect, useImperativeHandle } from 'react';
import { StyleSheet, View } from 'react-native';
import { AvatarCropEditor } from '@/media/crop/AvatarCropEditor';
import type { AvatarPhotoDraft } from '@/media/crop/avatarCrop';
import { useLatest } from '@/platform/running/useLatest';
import { usePlace } from '@/platform/views/coveringWindows';
import { Button } from '@/ui/kit/Button';
import { GlassInput, inputStyle } from '@/ui/kit/GlassInput';
import { Row } from '@/ui/kit/Row';
import { Txt } from '@/ui/kit/Txt';
import { C } from '@/ui/tokens';
import { PhotoButton, ProfilePhoto } from './ProfilePhoto';
import { usePhotoForm } from './usePhotoForm';

export type PhotoActions = {
  /** Crops the picked picture and saves it as the person's photo. False if that fails or there is no photo. */
  confirm: () => Promise<boolean>;
};

type Props = {
  name?: string;
  photo?: string;
  onSave: (name: string, photo?: string) => void;
  /** The caller is saving. Until that ends, the person can't change the form. */
  busy?: boolean;
  /** Called with what went wrong, and with an empty text when the next attempt begins. */
  onError: (text: string) => void;
  submitLabel?: string;
  hideSubmit?: boolean;
  mode?: 'name' | 'photo' | 'both';
  onDraftChange?: (name: string, photo?: string) => void;
  /** Called when the picking or saving of a photo begins, and when it ends. */
  onPickingChange?: (picking: boolean) => void;
  /** Called when the person begins to crop a picture, and when that ends. */
  onEditingChange?: (editing: boolean) => void;
  photoActionsRef?: Ref<PhotoActions>;
  photoDraft?: AvatarPhotoDraft;
  onPhotoDraftChange?: (draft: AvatarPhotoDraft) => void;
};

/** What the partner sees of a person: a name and a photo. */
export function NicknameForm(props: Props) {
  const { mode = 'both', busy = false, submitLabel = 'Продолжить' } = props;
  const [name, setName] = usePlace('own name', props.name ?? '');
  const { photo, image, working, pick, saveCrop, follow } = usePhotoForm({
    photo: props.photo,
    photoDraft: props.photoDraft,
    crops: mode === 'photo',
    busy,
    onError: props.onError,
    onSaved: (saved) => props.onDraftChange?.(name, saved),
    onPhotoDraftChange: props.onPhotoDraftChange,
  });
  useImperativeHandle(props.photoActionsRef, () => ({ confirm: saveCrop }));
  useReports(props, { name, photo, working, editing: image !== undefined });

  const waits = busy || working;
  const ready = name.trim() !== '' && !waits;
  const submit = () => {
    if (ready) props.onSave(name.trim(), photo);
  };
  const large = !photo && !image;
  return (
    <View style={styles.form}>
      {mode === 'photo' && (
        <>
          {image ? (
            <AvatarCropEditor
              key={image.uri}
              uri={image.uri}
              image={image}
              initialDraft={props.photoDraft}
              busy={waits}
              onChange={follow}
              onCommit={(next, side) => props.onPhotoDraftChange?.({ ...image, crop: next, side })}
            />
          ) : (
            photo && <ProfilePhoto photo={photo} size={128} fallback="user" label="Фото профиля" />
          )}
          <Row style={styles.sources}>
            <PhotoButton
              icon="camera"
              label="Сделать фото"
              large={large}
              disabled={waits}
              onPress={() => pick('camera')}
            />
            <PhotoButton
              icon="image"
              label="Выбрать фото из галереи"
              large={large}
              disabled={waits}
              onPress={() => pick()}
            />
          </Row>
        </>
      )}
      {mode === 'both' && (
        <>
          <PhotoButton
            icon="camera"
            label={photo ? 'Изменить фото профиля' : 'Добавить фото профиля'}
            photo={photo}
            large
            disabled={waits}
            onPress={() => pick()}
          />
          <Txt size={13} color={C.muted}>
            Только между вами
          </Txt>
        </>
      )}
      {mode !== 'photo' && (
        <GlassInput
          aria-label="Как тебя называет твой партнёр?"
          placeholder="Имя"
          value={name}
          onChangeText={setName}
          maxLength={40}
          autoCapitalize="words"
          autoComplete="off"
          readOnly={busy}
          enterKeyHint="done"
          onSubmitEditing={submit}
          style={[inputStyle, styles.name]}
        />
      )}
      {!props.hideSubmit && (
        <Button
          title={busy ? 'Сохраняем…' : submitLabel}
          disabled={!ready}
          onPress={submit}
          style={styles.name}
        />
      )}
    </View>
  );
}

type Reported = { name: string; photo?: string; working: boolean; editing: boolean };

/** Tells the page of every change and, when the form goes away, that nothing is being picked or cropped any more. */
function useReports(props: Props, { name, photo, working, editing }: Reported) {
  const latest = useLatest(() => props);
  useEffect(() => latest().onDraftChange?.(name, photo), [name, photo, latest]);
  useEffect(() => latest().onPickingChange?.(working), [working, latest]);
  useEffect(() => latest().onEditingChange?.(editing), [editing, latest]);
  useEffect(
    () => () => {
      latest().onPickingChange?.(false);
      latest().onEditingChange?.(false);
    },
    [latest],
  );
}

const styles = StyleSheet.create({
  form: { alignItems: 'center', gap: 16 },
  sources: { justifyContent: 'center', gap: 20 },
  name: { alignSelf: 'stretch' },
});
