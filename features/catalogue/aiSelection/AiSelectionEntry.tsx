import { StyleSheet } from 'react-native';
import { useAccount } from '@/cloud/account/useAccount';
import { openTile } from '@/features/activities/tiles/tileProps';
import { usePlace } from '@/platform/views/coveringWindows';
import { useApp } from '@/store/storeContext';
import { QuietCardFinish } from '@/ui/glass/QuietCardFinish';
import { Txt } from '@/ui/kit/Txt';
import { MotionPressable } from '@/ui/motion/MotionPressable';
import { GROWTH } from '@/ui/tokens';
import { AI_ACCENT, AiSelectionMark } from './AiSelectionMark';
import { AiSelectionSheet, aiSelectionTitle } from './AiSelectionSheet';

/** The tile that opens the cards which an AI has made for the pair. It shows only if the server offers such cards. */
export function AiSelectionEntry() {
  const { aiSelectionAvailable, activePerson } = useApp().state;
  const { session, snapshot } = useAccount();
  const [open, setOpen] = usePlace('made for the pair', false);
  if (!aiSelectionAvailable) return null;

  const owner = [session?.user.id, snapshot?.pair?.id, activePerson].join(':');
  return (
    <>
      <MotionPressable
        role="button"
        aria-label={`${aiSelectionTitle}, бета-версия`}
        onPress={() => openTile(() => setOpen(true))}
        style={({ pressed }) => [styles.entry, { opacity: pressed ? 0.88 : 1 }]}
      >
        <QuietCardFinish radius={20} />
        <AiSelectionMark />
        <Txt size={20} weight="serif" maxFontSizeMultiplier={GROWTH.heading} style={styles.title}>
          {aiSelectionTitle}
        </Txt>
        <Txt
          size={10}
          weight="bold"
          color={AI_ACCENT}
          maxFontSizeMultiplier={GROWTH.tile}
          style={styles.badge}
        >
          BETA
        </Txt>
      </MotionPressable>
      {open && <AiSelectionSheet key={owner} onClose={() => setOpen(false)} />}
    </>
  );
}

const styles = StyleSheet.create({
  entry: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    padding: 12,
    paddingRight: 16,
    borderRadius: 20,
    backgroundColor: '#3D2A44',
  },
  title: { flex: 1 },
  badge: {
    paddingHorizontal: 8,
    paddingVertical: 3,
    borderRadius: 11,
    letterSpacing: 0.7,
    backgroundColor: '#54395C',
  },
});
