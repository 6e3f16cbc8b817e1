/*
 * Asks for a link's address and an optional title, and shows the card the link will get. The typed
 * text goes to `useLinkPreview` for that card, and `save` turns it into a URL for the caller. A
 * preview that isn't there yet is handed over as a promise, so saving doesn't wait for the
 * network.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import type { LinkPreview } from '@/domain/base/common';
import { linkURL } from '@/domain/links/linkPreview';
import { LinkPreviewCard } from '@/features/space/links/LinkPreviewCard';
import { requestLinkPreview } from '@/features/space/links/requestLinkPreview';
import { useLinkPreview } from '@/features/space/links/useLinkPreview';
import { Button } from '@/ui/kit/Button';
import { GlassInput, inputStyle } from '@/ui/kit/GlassInput';
import { Txt } from '@/ui/kit/Txt';
import { C } from '@/ui/tokens';

type Props = {
  /**
   * Read only when the form mounts. Later changes to `initial` don't replace what the person has
   * typed.
   */
  initial: { url: string; title: string };
  /** Has to add the link without waiting for `preview`, and put the preview into the link's card once it has loaded. */
  onSave: (url: string, title: string, preview: Promise<LinkPreview>) => void;
};

export function LinkInsertForm({ initial, onSave }: Props) {
  const [text, setText] = useState(initial.url);
  const [title, setTitle] = useState(initial.title);
  const [refused, setRefused] = useState(false);
  const { preview, loading } = useLinkPreview(text);

  // The keyboard's done key in either field leads here too, even while the button is disabled for
  // a blank address. So the address is checked here, and one that `linkURL` doesn't accept shows
  // the error and never reaches `onSave`.
  const save = () => {
    const url = linkURL(text);
    // If the card below is still loading the preview, `requestLinkPreview` waits for the same request.
    if (url) onSave(url, title, preview ? Promise.resolve(preview) : requestLinkPreview(url));
    else setRefused(true);
  };
  return (
    <View style={styles.form}>
      <GlassInput
        aria-label="Адрес ссылки"
        placeholder="https://…"
        autoFocus
        inputMode="url"
        autoCapitalize="none"
        autoCorrect={false}
        enterKeyHint="done"
        value={text}
        onChangeText={(typed) => {
          setText(typed);
          // The error belongs to the address that was refused, so the first edit takes it away. It
          // comes back only with another attempt to save.
          setRefused(false);
        }}
        onSubmitEditing={save}
        style={inputStyle}
      />
      {refused && (
        <Txt role="alert" size={13} color={C.ember} style={styles.error}>
          Нужен полный адрес: https://…
        </Txt>
      )}
      <GlassInput
        aria-label="Название ссылки"
        placeholder="Название · необязательно"
        enterKeyHint="done"
        value={title}
        onChangeText={setTitle}
        onSubmitEditing={save}
        style={inputStyle}
      />
      <LinkPreviewCard url={text} preview={preview} loading={loading} title={title.trim()} />
      <Button title="Сохранить" prominent disabled={!text.trim()} onPress={save} />
    </View>
  );
}

const styles = StyleSheet.create({
  form: { gap: 12 },
  error: { paddingHorizontal: 16 },
});
