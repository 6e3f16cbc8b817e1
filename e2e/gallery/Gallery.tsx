/*
 * Shows single pages of the interface in a browser, inside the providers and the made-up pair that
 * they need. The part of the address after `#` chooses the page, and the list of contents appears
 * when it names none. A press on a link only changes the address. The `hashchange` event then
 * makes `Gallery` render the chosen page.
 */
import { useFonts } from 'expo-font';
import { type ComponentType, useSyncExternalStore } from 'react';
import { ScrollView, StyleSheet, Text, View } from 'react-native';
import { GestureHandlerRootView } from 'react-native-gesture-handler';
import { SafeAreaProvider } from 'react-native-safe-area-context';
import { faces } from '@/ui/faces';
import { MotionProvider } from '@/ui/motion/MotionProvider';
import { NoticeProvider } from '@/ui/noticeHost/NoticeProvider';
import { C, text } from '@/ui/tokens';
import { MadeUpPair } from './MadeUpPair';

type Page = { default: ComponentType };

/**
 * The bundler supplies `require.context`, so its type is declared here by hand.
 */
declare const require: { context(folder: string, deep: boolean, files: RegExp): PageFolder };
type PageFolder = { (key: string): Page; keys(): string[] };

/** Every file in `pages/` is a page, shown at the address `#` and its name. */
const files = require.context('./pages', false, /\.tsx$/);
/**
 * The keys look like `./Buttons.tsx`. Cutting two characters in front and four at the end leaves
 * `Buttons`.
 */
const names = files.keys().map((key) => key.slice('./'.length, -'.tsx'.length));

/**
 * Defined outside the component, so it stays the same function and React doesn't subscribe anew on
 * each render.
 */
const watchAddress = (listener: () => void) => {
  addEventListener('hashchange', listener);
  return () => removeEventListener('hashchange', listener);
};

export function Gallery() {
  const [loaded] = useFonts(faces);
  const name = useSyncExternalStore(watchAddress, () => location.hash.slice(1));
  if (!loaded) return null;
  // The name is checked first, since asking the context for an unknown file throws.
  const Content = names.includes(name) ? files(`./${name}.tsx`).default : Contents;
  return (
    <GestureHandlerRootView style={styles.root}>
      <SafeAreaProvider>
        <MotionProvider>
          <NoticeProvider>
            <MadeUpPair>
              <Content key={name} />
            </MadeUpPair>
          </NoticeProvider>
        </MotionProvider>
      </SafeAreaProvider>
    </GestureHandlerRootView>
  );
}

function Contents() {
  return (
    <ScrollView contentContainerStyle={styles.contents}>
      <Text role="heading" style={text(28, C.ink, 'serif')}>
        Галерея
      </Text>
      <View>
        {names.map((name) => (
          <Text
            key={name}
            role="link"
            style={styles.link}
            onPress={() => {
              location.hash = name;
            }}
          >
            {name}
          </Text>
        ))}
      </View>
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  root: { flex: 1, backgroundColor: C.paper },
  contents: { padding: 24, gap: 16 },
  link: { ...text(16, C.sageDark, 'medium'), paddingVertical: 12 },
});
