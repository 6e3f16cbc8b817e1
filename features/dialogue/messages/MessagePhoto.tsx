/*
 * Draws a message's picture, or an icon in its place while a sent photo has no address or once
 * that address has failed to load.
 */
import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { useCloudMediaUri } from '@/cloud/media/useCloudMediaUri';
import { Icon } from '@/ui/icons/Icon';
import { Photo } from '@/ui/kit/Photo';
import { Txt } from '@/ui/kit/Txt';
import { C } from '@/ui/tokens';

/** Fills its box. A built-in picture never stands in for one that was sent: it would pass for the partner's. */
export function MessagePhoto({ imageKey, uri }: { imageKey?: string; uri?: string }) {
  const address = useCloudMediaUri(uri);
  const [failed, setFailed] = useState<string | null>();
  // The failure belongs to one address, so a new address for the same photo gets a fresh try.
  // Without `Boolean(address)`, a stored null would match a missing address and show the text
  // about an unavailable photo too early.
  const broken = Boolean(address) && address === failed;
  if (!uri || (address && !broken)) {
    return <Photo imageKey={imageKey} uri={uri} onError={() => setFailed(address)} style={styles.box} />;
  }
  return (
    <View style={[styles.box, styles.empty]}>
      <Icon name="image" size={28} color={C.muted} />
      {broken && (
        <Txt size={12} color={C.muted}>
          Фото недоступно
        </Txt>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  box: { height: '100%', borderRadius: 12, backgroundColor: 'rgba(240,232,222,.055)' },
  empty: { alignItems: 'center', justifyContent: 'center', gap: 8 },
});
