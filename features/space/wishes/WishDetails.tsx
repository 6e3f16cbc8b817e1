import { type ReactNode, useEffect, useRef, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { linkURL } from '@/domain/links/linkPreview';
import type { Wish } from '@/domain/records/wishes';
import { wishCover, wishDescription } from '@/domain/space/wishes';
import { LinkPreviews } from '@/features/space/links/LinkPreviews';
import { wishCaptureKey } from '@/features/space/moments/captureDraft';
import { MomentCapture } from '@/features/space/moments/MomentCapture';
import { SaveMomentButton } from '@/features/space/moments/SaveMomentButton';
import { DeletionSheet } from '@/features/space/page/DeletionSheet';
import { shareWish } from '@/features/space/sharing/sharePayloads';
import { ShareSheet } from '@/media/sharing/ShareSheet';
import type { SharePayload } from '@/media/sharing/sharePayload';
import { measurePhotoOrigin } from '@/media/viewer/measurePhotoOrigin';
import { PhotoViewer } from '@/media/viewer/PhotoViewer';
import { usePlace } from '@/platform/views/coveringWindows';
import { useApp } from '@/store/storeContext';
import { CelebrationConfetti } from '@/ui/icons/CelebrationConfetti';
import { Button } from '@/ui/kit/Button';
import { CircleButton } from '@/ui/kit/CircleButton';
import { Txt } from '@/ui/kit/Txt';
import { MotionPressable } from '@/ui/motion/MotionPressable';
import { Sheet } from '@/ui/sheet/Sheet';
import { deleting } from '@/ui/sync/fate';
import { useSentNotice } from '@/ui/sync/useSentNotice';
import { C } from '@/ui/tokens';
import { useWishPreview } from './useWishPreview';
import { WishFulfilledIcon } from './WishFulfilledIcon';
import { WishImage } from './WishImage';
import { WishLinkCard } from './WishLinkCard';
import { wishByline } from './wishByline';
import { wishDraftKey } from './wishDraft';

const CELEBRATION = 6000;
const COVER_SIDE = 280;

type Props = {
  id: string | null | undefined;
  /** Shown if the pair has no wish with this id, or has deleted it. */
  instead?: ReactNode;
  onClose: () => void;
  onEdit: (wish: Wish) => void;
  /** The person has sent the wish to the dialogue, and wants to see it there. */
  onSent: () => void;
};

/** One wish on a screen of its own, where it can be marked as fulfilled, shared, changed or deleted. */
export function WishDetails(props: Props) {
  const { wishes, activePerson } = useApp().state;
  const wish = wishes.find(({ id }) => id === props.id);
  const [remembered, setRemembered] = usePlace<string | undefined>(
    props.instead ? 'moment of a shared wish' : 'moment of a wish',
    undefined,
  );
  return (
    <>
      {wish ? (
        <OpenWish
          // With a key for each wish, a sheet that was open over one wish doesn't stay open over the next.
          key={`${activePerson}:${wish.id}`}
          {...props}
          wish={wish}
          onCapture={() => setRemembered(wish.id)}
        />
      ) : (
        !remembered && props.instead
      )}
      {/* Not inside `OpenWish`, which goes when the partner deletes the wish. This form stays, with what is typed. */}
      {remembered && (
        <MomentCapture
          visible
          source={{ kind: 'wish', id: remembered }}
          onClose={() => setRemembered(undefined)}
        />
      )}
    </>
  );
}

type OpenProps = Props & { wish: Wish; onCapture: () => void };

function OpenWish({ wish, onClose, onEdit, onSent, onCapture }: OpenProps) {
  const { state, deviceValues, dispatch, toast } = useApp();
  const tellSent = useSentNotice();
  const { id, done } = wish;
  const { loading } = useWishPreview(wish);
  const [payload, setPayload] = useState<SharePayload | null>(null);
  const [askingToDelete, setAskingToDelete] = useState(false);
  const [burst, setBurst] = useState<number | null>(null);
  const bursts = useRef(0);

  useEffect(() => {
    if (burst === null) return;
    const timer = setTimeout(() => setBurst(null), CELEBRATION);
    return () => clearTimeout(timer);
  }, [burst]);

  const toggle = () => {
    bursts.current += 1;
    setBurst(done ? null : bursts.current);
    dispatch({ type: 'WISH_TOGGLE', id, on: !done });
  };
  const deletion = { type: 'WISH_DELETE', id } as const;
  const remove = () => {
    for (const key of [wishDraftKey(id, true), wishCaptureKey(id)]) deviceValues.set(key, null);
    dispatch(deletion);
    onClose();
    tellSent(deleting(deletion), 'Желание удалено.');
  };
  const stopSharing = () => setPayload(null);
  const sent = () => {
    onClose();
    onSent();
  };

  const cover = wishCover(wish);
  const description = wishDescription(wish);
  const ownLink = wish.linkPreview?.url ?? linkURL(wish.link ?? '');
  const sharing = payload && <ShareSheet embedded payload={payload} onClose={stopSharing} onSent={sent} />;
  return (
    <Sheet
      visible
      full
      title="Желание"
      crowdedHeader
      headerButtonSize={44}
      headerRight={
        <>
          <CircleButton icon="share-2" label="Поделиться" onPress={() => setPayload(shareWish(wish))} />
          {!done && <CircleButton icon="edit-2" label="Изменить" onPress={() => onEdit(wish)} />}
          <CircleButton icon="trash-2" label="Удалить" onPress={() => setAskingToDelete(true)} />
        </>
      }
      onClose={onClose}
      onOverlayDismiss={payload ? stopSharing : undefined}
      overlay={sharing}
      decoration={done && burst !== null && <CelebrationConfetti burstKey={burst} />}
      contentStyle={styles.body}
      footer={
        <View style={styles.footer}>
          {done && <SaveMomentButton source={{ kind: 'wish', id }} variant="primary" onCapture={onCapture} />}
          <Button
            title={done ? 'Вернуть в желания' : 'Это сбылось!'}
            variant={done ? 'secondary' : 'primary'}
            onPress={toggle}
          />
        </View>
      }
    >
      <View style={styles.heading}>
        <Txt role="heading" size={23} weight="serif">
          {wish.title}
        </Txt>
        <View style={styles.byline}>
          <Txt size={12} color={C.muted} style={styles.filling}>
            {wishByline(state, wish)}
          </Txt>
          <View style={styles.mark}>{done && <WishFulfilledIcon />}</View>
        </View>
      </View>
      {/* The `key` changes with the picture, so that a viewer that shows the old one closes. */}
      {cover && <Cover key={JSON.stringify(cover)} wish={wish} cover={cover} />}
      {description !== '' && <Txt style={styles.description}>{description}</Txt>}
      <WishLinkCard wish={wish} loading={loading} onError={() => toast('Не удалось открыть ссылку.')} />
      <LinkPreviews text={description} exclude={ownLink ? [ownLink] : []} />

      {askingToDelete && (
        <DeletionSheet
          title="Удалить желание?"
          deletion={deletion}
          onConfirm={remove}
          onClose={() => setAskingToDelete(false)}
        />
      )}
    </Sheet>
  );
}

function Cover({ wish, cover }: { wish: Wish; cover: NonNullable<ReturnType<typeof wishCover>> }) {
  const button = useRef<View>(null);
  const [viewer, setViewer] = useState<{ origin: Awaited<ReturnType<typeof measurePhotoOrigin>> } | null>(
    null,
  );
  const open = async () => setViewer({ origin: await measurePhotoOrigin(button.current, COVER_SIDE / 2) });
  return (
    <>
      <MotionPressable
        ref={button}
        role="button"
        aria-label="Открыть изображение желания"
        onPress={open}
        style={styles.cover}
      >
        <WishImage wish={wish} thumbnail />
      </MotionPressable>
      {viewer && (
        <PhotoViewer
          values={[cover]}
          initialIndex={0}
          initialOrigin={viewer.origin}
          onClose={() => setViewer(null)}
        />
      )}
    </>
  );
}

const styles = StyleSheet.create({
  body: { gap: 16 },
  heading: { gap: 4 },
  byline: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  mark: { width: 24, height: 24 },
  cover: {
    alignSelf: 'center',
    width: '100%',
    maxWidth: COVER_SIDE,
    aspectRatio: 1,
    borderRadius: COVER_SIDE / 2,
    overflow: 'hidden',
  },
  description: { lineHeight: 22 },
  footer: { gap: 10 },
  filling: { flex: 1 },
});
