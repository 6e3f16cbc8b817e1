import { Image, ScrollView, StyleSheet, View } from 'react-native';
import { useMainListScroll } from '@/host/mainListScroll';
import { GLASS_SCROLL_BOTTOM, SCREEN_TOP, useScreenTop } from '@/ui/glass/glassContexts';
import { mascotArt } from '@/ui/icons/mascotArt';
import { Txt } from '@/ui/kit/Txt';
import { C } from '@/ui/tokens';

type Props = { pose: 'hug' | 'flirt' | 'hand' | 'welcome'; title: string; line: string };

/** The mascot, and a word from it: for places where nothing has to be done yet. */
export function QuietNote({ pose, title, line }: Props) {
  return (
    <View style={styles.note}>
      <Image source={mascotArt[pose]} resizeMode="contain" aria-hidden style={styles.mascot} />
      <Txt role="heading" size={30} weight="serif" maxFontSizeMultiplier={1.6} style={styles.title}>
        {title}
      </Txt>
      <Txt size={15} color={C.muted} style={styles.line}>
        {line}
      </Txt>
    </View>
  );
}

/** The same as a page between the header and the navigation bar. */
export function QuietPage(props: Props) {
  const paddingTop = useScreenTop() + SCREEN_TOP;
  return (
    <ScrollView
      onScroll={useMainListScroll()}
      scrollEventThrottle={16}
      contentContainerStyle={[styles.page, { paddingTop }]}
    >
      <QuietNote {...props} />
    </ScrollView>
  );
}

const styles = StyleSheet.create({
  page: { flexGrow: 1, justifyContent: 'center', paddingBottom: GLASS_SCROLL_BOTTOM },
  note: { alignItems: 'center', paddingHorizontal: 28 },
  mascot: { width: 220, height: 220, marginBottom: 8 },
  title: { lineHeight: 38, textAlign: 'center' },
  line: { maxWidth: 280, marginTop: 10, textAlign: 'center' },
});
