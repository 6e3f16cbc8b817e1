/*
 * Draws the row for one recording: a round button that plays, pauses or takes a load back, a line
 * that shows and moves the place, and a button for the speed. The row keeps no playback state of
 * its own. It reads `heard` from `useVoice`, and its controls pass the same `played` record to the
 * shared `player`, so that they all act on one recording.
 */
import { type GestureResponderEvent, StyleSheet, useWindowDimensions, View } from 'react-native';
import Svg, { Path } from 'react-native-svg';
import type { ChatMessage, ChatVoice } from '@/domain/records/dialogue';
import { MessageStamp } from '@/features/dialogue/bubbles/MessageStamp';
import { CHAT_CONTENT_WIDTH } from '@/features/dialogue/bubbles/messageLook';
import { useVoice } from '@/media/voice/VoicePlayerProvider';
import { voiceProgress } from '@/media/voice/voicePlayer';
import { Icon } from '@/ui/icons/Icon';
import { Txt } from '@/ui/kit/Txt';
import { MotionPressable } from '@/ui/motion/MotionPressable';
import { Pressable } from '@/ui/motion/Pressable';
import { C } from '@/ui/tokens';
import { VoiceProgress } from './VoiceProgress';

type Props = {
  voice: ChatVoice;
  /** Takes the free width of a row. */
  compact?: boolean;
  /** In a bubble: the message whose time and delivery show in the player. */
  message?: ChatMessage;
};

/** Keeps a press on one of the player's buttons from also pressing the bubble around the player. */
const alone = (work: () => unknown) => (event?: GestureResponderEvent) => {
  event?.stopPropagation();
  work();
};

/** The controls of one recording. The `VoicePlayerProvider` around them plays it. */
export function VoiceMessage({ voice, compact = false, message }: Props) {
  const { uri, seconds } = voice;
  // A message's id stays the same when the address changes, as after an upload, so the sound goes
  // on. Without a message, the address has to serve as the id.
  const played = { id: message?.id ?? uri, uri, seconds };
  const { player, heard } = useVoice(played);
  const { playing, rate, busy, error } = heard;

  // Russian writes decimals with a comma, so a rate of 1.5 becomes `1,5×`.
  const speed = `${String(rate).replace('.', ',')}×`;
  // While a load runs, another label replaces this one, but the button stays enabled, since a
  // second press takes the load back.
  const playLabel = playing ? 'Пауза голосового' : 'Воспроизвести голосовое';
  // In a bubble the error is handed to `MessageStamp` instead, so the icon is only for a player
  // without a message.
  const warns = !message && error !== '';
  // In a bubble, the button for the speed stands above the message's time. With a larger font, both need more height.
  const besideStamp = { width: 56, height: Math.max(44, 34 * useWindowDimensions().fontScale) };
  // At a font scale of 1, `besideStamp` is 44 high, because 34 is less. At 1.5 it is 51. It is
  // worked out even without a message, since the hook inside it has to run in every render.
  return (
    <View style={[styles.player, compact ? styles.compact : styles.fixed]}>
      <MotionPressable
        role="button"
        aria-label={busy ? 'Загружается голосовое' : playLabel}
        aria-busy={busy}
        onPress={alone(() => player.toggle(played))}
        style={styles.play}
      >
        <View style={styles.disc}>
          {busy ? <Icon name="loader" size={19} color={C.white} /> : <PlayGlyph playing={playing} />}
        </View>
      </MotionPressable>
      <VoiceProgress {...voiceProgress(heard, seconds)} onSeek={(to) => player.seek(played, to)} />
      <View style={message ? besideStamp : styles.side}>
        <Pressable
          role="button"
          aria-label={`Скорость голосового ${speed}`}
          onPress={alone(() => player.nextRate(played))}
          style={[styles.speed, message && styles.speedAboveStamp, warns && styles.speedBesideWarning]}
        >
          <Txt size={11} weight="bold" color={rate === 1 ? C.muted : C.white} style={styles.rate}>
            {speed}
          </Txt>
        </Pressable>
        {message && (
          <View style={styles.stamp}>
            <MessageStamp message={message} error={error} />
          </View>
        )}
        {warns && (
          <View accessible role="img" aria-label={error} style={styles.warning}>
            <Icon name="alert-circle" size={12} color={C.ember} />
          </View>
        )}
      </View>
    </View>
  );
}

/**
 * The pause consists of two open lines, which have no area to fill and show only through their
 * stroke. The triangle is filled, and its round stroke softens the corners.
 */
function PlayGlyph({ playing }: { playing: boolean }) {
  return (
    <Svg width={20} height={20} viewBox="0 0 20 20">
      <Path
        d={playing ? 'M6.5 5v10M13.5 5v10' : 'M7 4.5v11l9-5.5Z'}
        fill={C.white}
        stroke={C.white}
        strokeWidth={playing ? 3 : 2}
        strokeLinecap="round"
        strokeLinejoin="round"
      />
    </Svg>
  );
}

/**
 * `speed` fills the whole side area, and `stamp` lies over its lower right corner without taking
 * presses, so a press on the time also changes the speed. `speedBesideWarning` moves the rate to
 * the left to leave the right corner to the icon.
 */
const styles = StyleSheet.create({
  player: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  fixed: { width: CHAT_CONTENT_WIDTH.voice, maxWidth: '100%' },
  compact: { flex: 1, minWidth: 0 },
  play: { width: 44, height: 44, alignItems: 'center', justifyContent: 'center', borderRadius: 22 },
  disc: {
    width: 40,
    height: 40,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: 20,
    backgroundColor: 'rgba(255,248,242,.14)',
  },
  side: { width: 44, height: 44 },
  speed: { flex: 1, alignItems: 'center', justifyContent: 'center' },
  speedAboveStamp: { alignItems: 'flex-end', justifyContent: 'flex-start', paddingTop: 5 },
  speedBesideWarning: { alignItems: 'flex-start' },
  rate: {
    paddingHorizontal: 6,
    paddingVertical: 1,
    borderRadius: 9,
    backgroundColor: 'rgba(255,248,242,.09)',
  },
  stamp: { position: 'absolute', right: 0, bottom: 0, pointerEvents: 'none' },
  warning: { position: 'absolute', top: 2, right: 0 },
});
