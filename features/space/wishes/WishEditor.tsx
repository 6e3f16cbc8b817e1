import { type ReactNode, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useHasPartner } from '@/cloud/account/useAccount';
import { type Edit, isIdleEdit } from '@/domain/base/edits';
import { linkURL } from '@/domain/links/linkPreview';
import { memberName, otherPerson } from '@/domain/pair/persons';
import type { Wish } from '@/domain/records/wishes';
import { distinctCategories, wishCategories, wishCover, wishDescription } from '@/domain/space/wishes';
import { KeepSheet } from '@/features/space/KeepSheet';
import { LinkPreviews } from '@/features/space/links/LinkPreviews';
import { keyboard } from '@/platform/input/keyboard';
import { useApp } from '@/store/storeContext';
import { Icon } from '@/ui/icons/Icon';
import { Button } from '@/ui/kit/Button';
import { CircleButton } from '@/ui/kit/CircleButton';
import { areaStyle, GlassInput, inputStyle } from '@/ui/kit/GlassInput';
import { Txt } from '@/ui/kit/Txt';
import { MotionPressable } from '@/ui/motion/MotionPressable';
import { Sheet } from '@/ui/sheet/Sheet';
import type { SheetCloseHandle, SheetCloseProps } from '@/ui/sheet/useSheetClose';
import { C, CONTROL } from '@/ui/tokens';
import { useWishEditing } from './useWishEditing';
import { NO_CATEGORY, WishCategoryPicker } from './WishCategoryPicker';
import { WishCoverEditor } from './WishCoverEditor';
import { WishLinkCard } from './WishLinkCard';
import type { WishEditing } from './wishEditing';

type Props = {
  initial: Wish;
  /** The caller saves the wish and unmounts the editor. It also unmounts the editor after `onClose`. */
  onSave: (wish: Wish, edit?: Edit) => void;
  onClose: () => void;
} & Pick<SheetCloseProps, 'onReturn'>;

const GONE = 'Этого желания больше нет.';

/** The screen on which a wish is added or changed. What is left unsaved comes back the next time. */
export function WishEditor({ initial, onSave, onClose, onReturn }: Props) {
  const { state, dispatch, toast } = useApp();
  const { editing, current, wish, busy, previewLoading, restored } = useWishEditing(initial);
  const [choosingCategory, setChoosingCategory] = useState(false);
  const [existed] = useState(() => state.wishes.some(({ id }) => id === initial.id));
  const hasPartner = useHasPartner();
  const [askingAboutLost, setAskingAboutLost] = useState(false);
  const sheet = useRef<SheetCloseHandle>(null);
  if (!current) return null;
  const { wishes, wishCategories: created } = state;
  /** Whether the partner has deleted the wish since the editor opened. */
  const lost = existed && !wishes.some(({ id }) => id === initial.id);

  const save = async () => {
    if (!(await editing.save())) return;
    keyboard.dismiss();
    sheet.current?.dismiss();
  };
  const close = () => {
    keyboard.dismiss();
    const saved = editing.close();
    const changes = saved && editing.editIn(saved);
    if (saved && !(lost && isIdleEdit(changes))) return onSave(saved, changes);
    onClose();
    if (saved) toast(GONE);
  };

  const { category } = wish;
  const url = linkURL(wish.link ?? '');
  return (
    <Sheet
      visible
      full
      title={existed ? 'Изменить желание' : 'Добавить желание'}
      headerButtonSize={44}
      closeHandle={sheet}
      beforeClose={(proceed) => {
        // No screen leads to the draft of a deleted wish. So the person is asked whether to save what they have
        // written.
        if (lost && editing.isChanged() && wish.title.trim()) setAskingAboutLost(true);
        else proceed();
      }}
      onClose={close}
      onReturn={onReturn}
      contentStyle={styles.form}
      footer={<Button title="Сохранить" disabled={busy || !wish.title.trim()} onPress={save} />}
    >
      {lost && (
        <Txt role="alert" size={13} color={C.muted}>
          {`${GONE} Если что-то изменить и сохранить, оно появится снова.`}
        </Txt>
      )}
      {!existed && hasPartner && (
        <Txt size={13} color={C.muted}>
          {`${memberName(state, otherPerson(state.activePerson))} увидит желание в диалоге.`}
        </Txt>
      )}
      <Field label="Название">
        <GlassInput
          aria-label="Название желания"
          placeholder="Например, выходные у моря"
          maxLength={100}
          value={wish.title}
          onChangeText={(title) => editing.edit({ title })}
          style={inputStyle}
        />
      </Field>
      <Field label="Описание · необязательно">
        <GlassInput
          aria-label="Описание желания"
          placeholder="Детали, которые важно сохранить"
          multiline
          value={wishDescription(wish)}
          onChangeText={(description) => editing.edit({ description })}
          style={areaStyle}
        />
        <LinkPreviews text={wishDescription(wish)} exclude={url ? [url] : []} />
      </Field>
      <Field label="Категория · необязательно">
        <MotionPressable
          role="button"
          aria-label={`Категория желания: ${category || NO_CATEGORY}`}
          onPress={() => {
            keyboard.dismiss();
            setChoosingCategory(true);
          }}
          style={styles.category}
        >
          <Txt color={category ? C.ink : C.muted} style={styles.categoryName}>
            {category || NO_CATEGORY}
          </Txt>
          <Icon name="chevron-down" size={18} color={C.muted} />
        </MotionPressable>
      </Field>
      <Field label="Ссылка · необязательно">
        <GlassInput
          aria-label="Ссылка на желание"
          placeholder="https://…"
          autoCapitalize="none"
          autoCorrect={false}
          keyboardType="url"
          value={wish.link ?? ''}
          onChangeText={editing.editLink}
          style={inputStyle}
        />
        <WishLinkCard wish={wish} loading={previewLoading} />
      </Field>
      {/* The crop window reads its crop only when it opens. If a draft is read later, the `key` opens a new window. */}
      <Picture key={restored} editing={editing} wish={wish} busy={busy} />

      {askingAboutLost && (
        <KeepSheet
          title="Этого желания больше нет"
          text="Его удалили, пока ты пишешь. Можно сохранить твою версию как новое желание."
          onKeep={save}
          onDrop={() => {
            editing.forget();
            sheet.current?.dismiss();
          }}
          onClose={() => setAskingAboutLost(false)}
        />
      )}
      <WishCategoryPicker
        visible={choosingCategory}
        categories={distinctCategories([
          ...wishCategories(wishes),
          ...created.me,
          ...created.partner,
          category,
        ])}
        value={category}
        onPick={(picked) => editing.edit({ category: picked })}
        onCreate={(name) => dispatch({ type: 'WISH_CATEGORY_CREATE', name })}
        onClose={() => setChoosingCategory(false)}
      />
    </Sheet>
  );
}

function Picture({ editing, wish, busy }: { editing: WishEditing; wish: Wish; busy: boolean }) {
  const waiting = 'Сохраняем изображение…';
  if (!wishCover(wish)) {
    const title = busy ? waiting : 'Добавить изображение';
    return <Button title={title} icon="image" variant="secondary" disabled={busy} onPress={editing.pick} />;
  }
  return (
    <Field label="Изображение">
      <WishCoverEditor wish={wish} busy={busy} onChange={(imageCrop) => editing.edit({ imageCrop })} />
      <View style={styles.pictureButtons}>
        <CircleButton
          icon="edit-2"
          label={busy ? waiting : 'Заменить изображение'}
          disabled={busy}
          onPress={editing.pick}
        />
        {Boolean(wish.imageUri || wish.imageKey) && (
          <CircleButton
            icon="trash-2"
            label="Убрать своё изображение"
            disabled={busy}
            onPress={editing.removePicture}
          />
        )}
      </View>
    </Field>
  );
}

function Field({ label, children }: { label: string; children: ReactNode }) {
  return (
    <View style={styles.field}>
      <Txt size={12} color={C.muted}>
        {label}
      </Txt>
      {children}
    </View>
  );
}

const styles = StyleSheet.create({
  form: { gap: 18 },
  field: { gap: 8 },
  category: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    minHeight: CONTROL.height,
    paddingHorizontal: 16,
    paddingVertical: CONTROL.paddingVertical,
    borderRadius: CONTROL.radius,
    backgroundColor: '#332D34',
  },
  categoryName: { flex: 1 },
  pictureButtons: { flexDirection: 'row', justifyContent: 'center', gap: 12, marginTop: 4 },
});
