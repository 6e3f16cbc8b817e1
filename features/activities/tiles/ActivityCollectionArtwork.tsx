import type { CollectionCover } from '@/domain/catalogue/types';
import { cataloguePresentationConfig } from './cataloguePresentationConfig';
import { collectionScene } from './drawings/collectionScene';
import { Picture } from './drawings/Picture';

type Props = {
  cover?: Partial<CollectionCover>;
  /** Gives the scene a warmer accent colour. */
  adult?: boolean;
  collectionId?: string;
};

/** The drawn scene of a collection. It fills the box that it is given. */
export function ActivityCollectionArtwork({ cover, adult = false, collectionId = '' }: Props) {
  const name = cataloguePresentationConfig.artworkScenes[collectionId] ?? cover?.art;
  return (
    <Picture
      viewBox="0 0 200 150"
      shape={collectionScene(name, cover?.variant)}
      accent={adult ? '#C36567' : '#C58A77'}
    />
  );
}
