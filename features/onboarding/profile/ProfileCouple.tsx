/*
 * Shows the pair's portraits, the way to edit one's own data, and either the time together or the
 * button that connects a partner. Everything hangs on `partner`: null and undefined both mean that
 * there is none. Each portrait resolves its own photo and falls back to an avatar with the name.
 */
import { Image, StyleSheet, View } from 'react-native';
import { useCloudMediaUri } from '@/cloud/media/useCloudMediaUri';
import { useNow } from '@/platform/running/useNow';
import { Avatar } from '@/ui/kit/Avatar';
import { Button } from '@/ui/kit/Button';
import { Row } from '@/ui/kit/Row';
import { Txt } from '@/ui/kit/Txt';
import { usePictureFailure } from '@/ui/kit/usePictureFailure';
import { C, GROWTH } from '@/ui/tokens';
import { relationshipDuration } from './relationshipDuration';

/**
 * An empty nickname counts as missing, because the fallbacks 'Партнёр' and 'Я' are chosen with
 * `||`.
 */
type Member = { nickname?: string | null; avatar?: string | null };

type Props = {
  own?: Member;
  partner?: Member | null;
  togetherSince?: string | null;
  onEdit: () => void;
  onConnect: () => void;
};

export function ProfileCouple({ own, partner, togetherSince, onEdit, onConnect }: Props) {
  const since = relationshipDuration(togetherSince, useNow());
  // After a partner has left, the date is kept in case they come back, but the time together isn't shown.
  const together = partner ? since : undefined;
  // The preposition below depends on how `since` begins. A text such as "2 мая" gets "со", while
  // "12 мая" and "20 мая" get "с", as the pattern wants a 2 at the very start with a space after
  // it.
  return (
    <View style={styles.couple}>
      <Row style={styles.portraits}>
        {partner && <Portrait name={partner.nickname || 'Партнёр'} photo={partner.avatar} color={C.sage} />}
        <Portrait name={own?.nickname || 'Я'} photo={own?.avatar} />
      </Row>
      <Button variant="secondary" title="Редактировать мои данные" onPress={onEdit} />
      {together && (
        <View style={styles.together}>
          <Txt color={C.muted} style={styles.centred}>
            {`Вместе ${/^2\s/.test(together.since) ? 'со' : 'с'} ${together.since}`}
          </Txt>
          <Txt size={28} weight="serif" maxFontSizeMultiplier={GROWTH.heading} style={styles.centred}>
            {together.label}
          </Txt>
        </View>
      )}
      {!partner && <Button title="Подключить партнёра" onPress={onConnect} />}
    </View>
  );
}

const PHOTO = 74;
/**
 * Each portrait moves left by this much, and the row's left padding makes up for the first one, so
 * the group stays centred. Two photos of 74 with 3 of padding around them are 80 wide each, and
 * together take 80 + 80 - 16 = 144.
 */
const OVERLAP = 16;

function Portrait({ name, photo, color }: { name: string; photo?: string | null; color?: string }) {
  const uri = useCloudMediaUri(photo);
  // Without an address, or once the picture is marked as broken, the avatar takes the photo's
  // place at the same size.
  const [broken, onError] = usePictureFailure(uri);
  return (
    <View style={styles.portrait}>
      {uri && !broken ? (
        <Image
          accessible
          aria-label={`Фото · ${name}`}
          source={{ uri }}
          onError={onError}
          style={styles.photo}
        />
      ) : (
        <Avatar name={name} size={PHOTO} color={color} />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  couple: { gap: 16 },
  portraits: { justifyContent: 'center', paddingLeft: OVERLAP },
  portrait: { marginLeft: -OVERLAP, padding: 3, borderRadius: 40, backgroundColor: C.paper },
  photo: { width: PHOTO, height: PHOTO, borderRadius: PHOTO / 2 },
  together: { alignItems: 'center', marginTop: 6 },
  centred: { textAlign: 'center' },
});
