import { Image, StyleSheet, View } from 'react-native';
import { adultContentAllowed } from '@/domain/pair/adultContent';
import { persons } from '@/domain/pair/persons';
import { announce } from '@/platform/screen/announce';
import { WAGER_LIMIT } from '@/store/games/gameWagers';
import { useApp } from '@/store/storeContext';
import { mascotArt } from '@/ui/icons/mascotArt';
import { Button } from '@/ui/kit/Button';
import { areaStyle, GlassInput } from '@/ui/kit/GlassInput';
import { Txt } from '@/ui/kit/Txt';
import { C } from '@/ui/tokens';
import { randomGameWager } from './randomGameWager';

export type GameWagerFieldsProps = {
  value: string;
  onChange: (text: string) => void;
  /** Whether the random wager may be one for adults. Both partners have to allow adult content, too. */
  allowAdult?: boolean;
};

const QUESTION = 'Что выполнит проигравший?';

export function GameWagerFields({ value, onChange, allowAdult = true }: GameWagerFieldsProps) {
  const { state } = useApp();
  // Both partners read the wager, so both have to allow adult content.
  const bothAllow = persons.every((person) => adultContentAllowed(state, person));
  const draw = () => {
    const { text } = randomGameWager(value, allowAdult && bothAllow);
    onChange(text);
    announce(text);
  };
  return (
    <View style={styles.fields}>
      <Image aria-hidden source={mascotArt.flirt} resizeMode="contain" style={styles.mascot} />
      <View style={styles.head}>
        <Txt role="heading" size={26} weight="serif" style={styles.centred}>
          Сыграем на желание?
        </Txt>
        <Txt color={C.muted} style={styles.centred}>
          Придумайте желание или наказание для проигравшего.
        </Txt>
      </View>
      <GlassInput
        multiline
        aria-label={QUESTION}
        placeholder={QUESTION}
        maxLength={WAGER_LIMIT}
        value={value}
        onChangeText={onChange}
        style={areaStyle}
      />
      <Button title="Рандомное желание" icon="dice" variant="secondary" onPress={draw} />
    </View>
  );
}

const styles = StyleSheet.create({
  fields: { gap: 14 },
  mascot: { width: 112, height: 112, alignSelf: 'center' },
  head: { gap: 4 },
  centred: { textAlign: 'center' },
});
