/*
 * Draws a round profile picture, and a round glass button that can hold one. The picture's address
 * goes through `useCloudMediaUri`, and an icon stands in whenever there is no address to show or
 * the image has failed. `PhotoButton` uses the same picture with its own icon as the fallback, so
 * a broken photo leaves the button recognisable.
 */
import { Image, StyleSheet, View } from 'react-native';
import { useCloudMediaUri } from '@/cloud/media/useCloudMediaUri';
import { haptic } from '@/platform/input/haptic';
import { GlassPressable } from '@/ui/glass/GlassPressable';
import { Icon, type IconName } from '@/ui/icons/Icon';
import { usePictureFailure } from '@/ui/kit/usePictureFailure';
import { C } from '@/ui/tokens';

type Props = {
  photo?: string;
  size: number;
  fallback: IconName;
  /**
   * With a label the picture is an image to screen readers. Without one it isn't an element of its
   * own, as in `PhotoButton`, where the button's label speaks for it.
   */
  label?: string;
};

export function ProfilePhoto({ photo, size, fallback, label }: Props) {
  const shown = useCloudMediaUri(photo);
  // The failure is tracked for the resolved address, the one that `Image` really loads, and not
  // for `photo`.
  const [failed, onError] = usePictureFailure(shown);
  return (
    <View
      accessible={label !== undefined}
      role={label ? 'img' : undefined}
      aria-label={label}
      style={[styles.photo, { width: size, height: size, borderRadius: size / 2 }]}
    >
      {shown && !failed ? (
        <Image
          source={{ uri: shown }}
          resizeMode="cover"
          onError={onError}
          style={{ width: size, height: size }}
        />
      ) : (
        <Icon name={fallback} size={size / 3} color={C.muted} />
      )}
    </View>
  );
}

type ButtonProps = {
  icon: IconName;
  label: string;
  /** Shows in place of the icon. */
  photo?: string;
  large: boolean;
  disabled: boolean;
  onPress: () => void;
};

export function PhotoButton({ icon, label, photo, large, disabled, onPress }: ButtonProps) {
  // The radius is half of this, which makes a circle. A large button is 88 wide with an icon of
  // 32. If its photo fails, the fallback icon is drawn at 88 / 3, about 29.
  const size = large ? 88 : 56;
  return (
    <GlassPressable
      role="button"
      aria-label={label}
      disabled={disabled}
      glassTone="control"
      onPress={() => {
        haptic();
        onPress();
      }}
      style={[
        styles.button,
        { width: size, height: size, borderRadius: size / 2, opacity: disabled ? 0.55 : 1 },
      ]}
    >
      {photo ? (
        <ProfilePhoto photo={photo} size={size} fallback={icon} />
      ) : (
        <Icon name={icon} size={large ? 32 : 24} />
      )}
    </GlassPressable>
  );
}

const styles = StyleSheet.create({
  photo: { alignItems: 'center', justifyContent: 'center', overflow: 'hidden', backgroundColor: C.sage },
  button: { alignItems: 'center', justifyContent: 'center' },
});
