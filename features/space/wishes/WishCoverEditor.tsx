import { useEffect, useRef, useState } from 'react';
import { Image, StyleSheet } from 'react-native';
import type { Wish, WishImageCrop } from '@/domain/records/wishes';
import { AvatarCropEditor } from '@/media/crop/AvatarCropEditor';
import type { AvatarCrop } from '@/media/crop/avatarCrop';
import { pictureAddress } from '@/platform/files/pictureAddress';
import type { PictureSize } from '@/platform/files/pictures';
import { useLatest } from '@/platform/running/useLatest';
import { useCoverPicture } from './useCoverPicture';
import { WishImage } from './WishImage';
import { saveWishImageCrop, wishImageCropFrom } from './wishImageCrop';

type Props = {
  wish: Wish;
  busy: boolean;
  onChange: (imageCrop: WishImageCrop | undefined) => void;
};

type Measured = { address: string; size: PictureSize };

/** The round window in which the part of the picture for the cover is chosen. It needs the picture's size first. */
export function WishCoverEditor(props: Props) {
  const picture = useCoverPicture(props.wish);
  const address = picture ? pictureAddress(picture.source) : undefined;
  const [measured, setMeasured] = useState<Measured>();

  useEffect(() => {
    if (!address) return;
    let wanted = true;
    Image.getSize(
      address,
      (width, height) => {
        if (wanted && width > 0 && height > 0) setMeasured({ address, size: { width, height } });
      },
      () => {},
    );
    return () => {
      wanted = false;
    };
  }, [address]);

  if (!measured || measured.address !== address) {
    return <WishImage wish={props.wish} thumbnail style={styles.waiting} />;
  }
  return <CropWindow key={address} {...props} {...measured} />;
}

function CropWindow({ wish, busy, onChange, address, size }: Props & Measured) {
  const begun = useRef(false);
  const report = useLatest((crop: AvatarCrop, side: number) => {
    // The first report tells where the crop window begins. Nobody has chosen that, so it is no change.
    if (begun.current) onChange(saveWishImageCrop(crop, size, side));
    begun.current = true;
  });
  const crop = wishImageCropFrom(wish.imageCrop);
  return (
    <AvatarCropEditor
      uri={address}
      image={size}
      busy={busy}
      initialDraft={crop && { uri: address, ...size, side: 1, crop }}
      onChange={report}
    />
  );
}

const styles = StyleSheet.create({
  waiting: { alignSelf: 'center', width: 240, height: 240, borderRadius: 120 },
});
