import { useState } from 'react';
import { Image, StyleSheet, View } from 'react-native';
import { mascotArt } from '@/ui/icons/mascotArt';

/** The least height for the picture. A smaller one would look like a mistake, so it isn't shown. */
const LEAST = 110;

/** The mascot, a heart. It takes the height that is left on the page. */
export function HeartPicture({ pose }: { pose: 'hand' | 'flirt' }) {
  const [room, setRoom] = useState(0);
  return (
    <View aria-hidden onLayout={({ nativeEvent }) => setRoom(nativeEvent.layout.height)} style={styles.room}>
      {room >= LEAST && <Image source={mascotArt[pose]} resizeMode="contain" style={styles.picture} />}
    </View>
  );
}

const styles = StyleSheet.create({
  room: { flexGrow: 1, flexBasis: 0, alignItems: 'center', justifyContent: 'center', pointerEvents: 'none' },
  picture: { flex: 1, width: '100%', maxHeight: 240 },
});
