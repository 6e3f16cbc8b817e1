/*
 * Shows the design tokens: a named swatch for each colour in `C`, then a sample line in each
 * typeface in `F`. Both lists are read from the tokens, so a new one appears by itself.
 */
import { ScrollView, StyleSheet, Text, View } from 'react-native';
import { C, F, text } from '@/ui/tokens';

/**
 * `Object.keys` gives plain strings; the cast lets `text` accept them as faces.
 */
const faces = Object.keys(F) as (keyof typeof F)[];

export default function Tokens() {
  return (
    <ScrollView contentContainerStyle={styles.page}>
      <View style={styles.colours}>
        {Object.entries(C).map(([name, colour]) => (
          <View key={name} style={styles.colour}>
            <View style={[styles.swatch, { backgroundColor: colour }]} />
            <Text style={text(11, C.muted)}>{name}</Text>
          </View>
        ))}
      </View>
      {faces.map((face) => (
        <Text key={face} style={text(20, C.ink, face)}>
          Вечер на двоих, {face}
        </Text>
      ))}
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  page: { padding: 20, gap: 12 },
  colours: { flexDirection: 'row', flexWrap: 'wrap', gap: 12 },
  colour: { width: 68, gap: 6 },
  swatch: { height: 56, borderRadius: 16, borderWidth: 1, borderColor: C.line },
});
