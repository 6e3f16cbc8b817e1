/*
 * Draws the bar over the top of the dialogue, with a button back that is labelled with the title
 * of the tab to which it leads.
 */
import { StyleSheet, View } from 'react-native';
import { navigationTabs, type PageId } from '@/shell/navigation/tabs';
import { useScreenTop } from '@/ui/glass/glassContexts';
import { CircleButton } from '@/ui/kit/CircleButton';
import { Txt } from '@/ui/kit/Txt';

/** @param previousTab where the way back leads */
export function DialogueBar({ previousTab, onBack }: { previousTab: PageId; onBack: () => void }) {
  const top = useScreenTop();
  const title = navigationTabs.find(({ id }) => id === previousTab)?.title;
  return (
    <View style={[styles.bar, { paddingTop: top }]}>
      <CircleButton
        icon="arrow-left"
        label={`Вернуться: ${title}`}
        background="transparent"
        onPress={onBack}
      />
      <Txt size={17} weight="semi" lines={1} maxFontSizeMultiplier={1.3}>
        Диалог
      </Txt>
    </View>
  );
}

/**
 * The bar takes no room in the layout, so what lies beneath has to leave space for it. `minHeight`
 * includes the padding at the top.
 */
const styles = StyleSheet.create({
  bar: {
    position: 'absolute',
    top: 0,
    left: 0,
    right: 0,
    zIndex: 1,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    minHeight: 62,
    paddingHorizontal: 16,
  },
});
