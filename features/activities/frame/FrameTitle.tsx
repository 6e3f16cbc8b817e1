import { StyleSheet, View } from 'react-native';
import { useGenderText } from '@/cloud/account/useGenderText';
import type { CardNavigation } from '@/ui/activity/cardNavigation';
import { GlassPressable } from '@/ui/glass/GlassPressable';
import { Icon } from '@/ui/icons/Icon';
import { Txt } from '@/ui/kit/Txt';
import { C, GROWTH } from '@/ui/tokens';

type Props = { navigation?: CardNavigation | null; title?: string | null; leading?: boolean };

/** The middle of an activity's header: the collection that is browsed, or a title, or nothing. */
export function FrameTitle({ navigation, title, leading }: Props) {
  const { chooseCollection, collectionLocked } = navigation ?? {};
  const collectionTitle = useGenderText()(navigation?.collectionTitle);
  if (collectionTitle && chooseCollection) {
    return (
      <GlassPressable
        testID="activity-collection-picker-trigger"
        role="button"
        aria-label={`Сменить подборку: ${collectionTitle}`}
        disabled={collectionLocked}
        onPress={() => chooseCollection()}
        style={[styles.slot, styles.picker, collectionLocked && styles.locked]}
      >
        <Txt size={15} weight="medium" lines={2} maxFontSizeMultiplier={GROWTH.bar} style={styles.collection}>
          {collectionTitle}
        </Txt>
        <Icon name="chevron-down" size={16} color={C.muted} />
      </GlassPressable>
    );
  }
  if (!title) return <View style={styles.slot} />;
  return (
    <Txt
      role="heading"
      size={leading ? 20 : 15}
      weight="medium"
      lines={1}
      maxFontSizeMultiplier={GROWTH.heading}
      style={[styles.slot, !leading && styles.centred]}
    >
      {title}
    </Txt>
  );
}

const styles = StyleSheet.create({
  slot: { flex: 1, minWidth: 0 },
  centred: { textAlign: 'center' },
  picker: {
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 6,
    minHeight: 44,
    paddingHorizontal: 8,
    borderRadius: 22,
  },
  locked: { opacity: 0.5 },
  collection: { flexShrink: 1, lineHeight: 19, textAlign: 'center' },
});
