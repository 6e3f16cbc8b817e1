import { StyleSheet, View } from 'react-native';
import { aiWriterNotice } from '@/domain/ai/aiConsent';
import { useApp } from '@/store/storeContext';
import { Button } from '@/ui/kit/Button';
import { Txt } from '@/ui/kit/Txt';
import { GROWTH } from '@/ui/tokens';
import { AiSelectionMark } from './AiSelectionMark';
import { Remark } from './Remark';

type Props = {
  onAllow: () => void;
  onLater?: () => void;
  disabled?: boolean;
  notice?: string;
  actionTitle?: string;
};

/** Asks the person to allow cards made by AI, and says which of the pair's data they are made from. */
export function AiSelectionIntro({
  onAllow,
  onLater,
  disabled = false,
  notice,
  actionTitle = 'Разрешить и создать',
}: Props) {
  const { aiWriterOutside } = useApp().state;
  return (
    <View style={styles.intro}>
      <AiSelectionMark large />
      <Txt
        role="heading"
        size={27}
        weight="serif"
        maxFontSizeMultiplier={GROWTH.heading}
        style={styles.heading}
      >
        Узнавайте друг друга заново
      </Txt>
      <Txt size={15}>
        Kerno заметит детали ваших историй, желаний и планов. И создаст вопросы и активности, чтобы
        разговориться, удивить друг друга или добавить огонька.
      </Txt>
      <Remark text="Разреши Kerno учитывать ваши ответы, настрой, переписку, моменты, общие заметки, желания и планы. Приватные записи не используются." />
      <Remark text={aiWriterOutside && aiWriterNotice} />
      <Remark alert text={notice} />
      <Button title={actionTitle} disabled={disabled} onPress={onAllow} />
      {onLater && <Button variant="ghost" title="Позже" onPress={onLater} />}
    </View>
  );
}

const styles = StyleSheet.create({ intro: { gap: 16 }, heading: { lineHeight: 35 } });
