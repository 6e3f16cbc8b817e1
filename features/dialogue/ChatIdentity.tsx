/*
 * Draws the middle of the dialogue's top bar: the partner's avatar, name and mood, or an
 * invitation if there is no partner, and beside it the person's own avatar with a mood badge.
 * Names and moods are worked out from the store at each render, while photos and the reactions to
 * a press come from the parent. Both avatars are drawn by `ChatAvatar`, which puts a letter on a
 * gradient and lays the photo over it once there is one that loads.
 */
import { Image, StyleSheet, useWindowDimensions, View } from 'react-native';
import { useCloudMediaUri } from '@/cloud/media/useCloudMediaUri';
import { moodLabel } from '@/domain/moods/moodRules';
import { memberName, otherPerson } from '@/domain/pair/persons';
import type { Person } from '@/domain/records/pairState';
import { useNow } from '@/platform/running/useNow';
import { LinearGradient } from '@/platform/screen/gradient';
import { currentMood, moodEmoji } from '@/store/moods/currentMood';
import { useApp } from '@/store/storeContext';
import { GlassPressable } from '@/ui/glass/GlassPressable';
import { Icon } from '@/ui/icons/Icon';
import { Txt } from '@/ui/kit/Txt';
import { usePictureFailure } from '@/ui/kit/usePictureFailure';
import { MotionPressable } from '@/ui/motion/MotionPressable';
import { C, GROWTH } from '@/ui/tokens';

/**
 * Sets the height of the row and the pill as well as the avatar. The left padding of the pill, 48
 * or 50, is written out separately: it is this size plus a gap of 4 or 6, so it has to change
 * together with it.
 */
export const CHAT_IDENTITY_SIZE = 44;
export const CHAT_IDENTITY_TOUCH_SIZE = 44;

type Props = {
  ownPhoto?: string | null;
  partnerPhoto?: string | null;
  /**
   * Left out, it counts as true, so the invitation appears for an explicit `false`.
   */
  hasPartner?: boolean;
  onSelf: () => void;
  onPartner: () => void;
  onInvite: () => void;
};

/** The row has one height, whatever the size of the letters. */
const oneLine = { lines: 1, maxFontSizeMultiplier: GROWTH.bar };

/** The partner's name and mood of today, and the person's own mood. */
export function ChatIdentity({
  ownPhoto,
  partnerPhoto,
  hasPartner = true,
  onSelf,
  onPartner,
  onInvite,
}: Props) {
  const { state } = useApp();
  // Moods are looked up for this moment, so that one of an earlier day doesn't pass for today's.
  const now = useNow();
  // A window 359 wide is compact, one of 360 is not. Compact means narrower padding and no arrow
  // in the pill, which leaves more room for the name.
  const compact = useWindowDimensions().width < 360;
  const self = state.activePerson;
  const partner = otherPerson(self);
  // All texts come before the elements, so that the React Compiler makes new elements only when a text has changed.
  const name = memberName(state, partner);
  const ownName = memberName(state);
  const ownMood = currentMood(state, self, now)?.value;
  // Stays undefined without a mood of today, and then the badge shows a plus.
  const ownEmoji = ownMood && moodEmoji(ownMood);
  const mood = currentMood(state, partner, now)?.value;
  const label = mood && moodLabel(mood);
  // A screen reader hears this in every case, also that no mood has been chosen. The visible line
  // `moodLine` is left out then.
  const feeling = label ? label.toLowerCase() : 'настроение сегодня не выбрано';
  // `label` exists only if `mood` does, so `moodEmoji` isn't asked about a missing mood.
  const moodLine = label && `${moodEmoji(mood)} ${label}`;

  // The partner's avatar is taken out of the layout and lies over the pill's left end, where the
  // padding keeps room for it. The emoji in the badge ignores the system's font scale, because the
  // badge has a fixed height of 20.
  return (
    <View style={styles.row}>
      {hasPartner ? (
        <GlassPressable
          role="button"
          glassTone="control"
          aria-label={`${name}: ${feeling}. Открыть настроение партнёра`}
          onPress={onPartner}
          style={[styles.pill, { paddingLeft: compact ? 48 : 50, paddingRight: compact ? 10 : 12 }]}
        >
          <View style={styles.partnerAvatar}>
            <ChatAvatar name={name} person={partner} photo={partnerPhoto} />
          </View>
          <View style={styles.words}>
            <Txt {...oneLine} role="heading" size={15} weight="semi" style={styles.name}>
              {name}
            </Txt>
            {moodLine && (
              <Txt {...oneLine} size={10} color={C.sageDark}>
                {moodLine}
              </Txt>
            )}
          </View>
          {!compact && <Icon name="chevron-down" size={14} color={C.muted} />}
        </GlassPressable>
      ) : (
        <GlassPressable
          role="button"
          glassTone="control"
          aria-label="Пригласить партнёра"
          onPress={onInvite}
          style={[styles.pill, styles.invitation]}
        >
          <Icon name="user-plus" size={16} />
          <Txt {...oneLine} size={12} weight="semi" style={styles.words}>
            Пригласить партнёра
          </Txt>
        </GlassPressable>
      )}
      <MotionPressable role="button" aria-label="Изменить своё настроение" onPress={onSelf}>
        <ChatAvatar name={ownName} person={self} photo={ownPhoto} />
        <View aria-hidden style={[styles.badge, !ownEmoji && styles.emptyBadge]}>
          {ownEmoji ? (
            <Txt size={15} allowFontScaling={false} style={styles.name}>
              {ownEmoji}
            </Txt>
          ) : (
            <Icon name="plus" size={12} color={C.white} />
          )}
        </View>
      </MotionPressable>
    </View>
  );
}

/**
 * The keys are the values of `Person` and don't depend on who is looking: `activePerson` may be
 * either of them. So the colours need no turning round on the partner's phone.
 */
const looks = {
  me: { fill: ['#A87566', '#67443F'], letter: '#EFD6CD' },
  partner: { fill: ['#916372', '#503340'], letter: '#EED6DD' },
} as const;

/** Each of the two has the same colours on both phones. */
export function ChatAvatar({ name, person, photo }: { name: string; person: Person; photo?: string | null }) {
  const uri = useCloudMediaUri(photo);
  // The failure is tracked for this address, and the letter stands in for a photo that could not
  // be loaded.
  const [failed, onError] = usePictureFailure(uri);
  // Taking a string apart goes by code points, so a name that begins with an emoji outside the
  // basic range doesn't yield half a character. " оля" gives "о", drawn as "О", and an empty name
  // gives "?".
  const [initial = '?'] = name.trim();
  const { fill, letter } = looks[person];
  // The letter is drawn even under a photo, so something is there while the photo loads. The key
  // makes a new image for each address, so nothing of the previous one is carried over.
  return (
    <LinearGradient
      aria-hidden
      colors={fill}
      start={{ x: 0, y: 0 }}
      end={{ x: 1, y: 1 }}
      style={styles.avatar}
    >
      <Txt size={22} weight="serif" color={letter} allowFontScaling={false}>
        {initial.toUpperCase()}
      </Txt>
      {uri && !failed ? (
        <Image key={uri} source={{ uri }} onError={onError} style={StyleSheet.absoluteFill} />
      ) : null}
    </LinearGradient>
  );
}

const RIM = 'rgba(255,245,236,.22)';
const centred = { alignItems: 'center', justifyContent: 'center' } as const;
/**
 * `flexShrink` on the pill and the words, with `minWidth: 0` on the row, lets a long name be
 * shortened before it pushes the own avatar out. `overflow: 'hidden'` cuts the photo to the
 * circle. The badge sits outside the avatar for that reason, as it would be cut off too.
 */
const styles = StyleSheet.create({
  row: { ...centred, flex: 1, minWidth: 0, flexDirection: 'row', gap: 8, height: CHAT_IDENTITY_SIZE },
  pill: {
    flexShrink: 1,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    height: CHAT_IDENTITY_SIZE,
    borderRadius: CHAT_IDENTITY_SIZE / 2,
  },
  invitation: { paddingHorizontal: 12 },
  partnerAvatar: { position: 'absolute', left: 0, top: 0, pointerEvents: 'none' },
  words: { flexShrink: 1 },
  name: { lineHeight: 19 },
  avatar: {
    ...centred,
    width: CHAT_IDENTITY_SIZE,
    height: CHAT_IDENTITY_SIZE,
    borderRadius: CHAT_IDENTITY_SIZE / 2,
    borderWidth: 1,
    borderColor: RIM,
    overflow: 'hidden',
  },
  badge: {
    ...centred,
    position: 'absolute',
    right: -4,
    bottom: -3,
    minWidth: 20,
    height: 20,
    pointerEvents: 'none',
  },
  emptyBadge: { borderRadius: 10, borderWidth: 1, borderColor: RIM, backgroundColor: '#5A303B' },
});
