/*
 * Shows several forms of a collection, as card, circle and list item, next to other parts of the
 * catalogue. They stand inside `MadeUpPair`, which supplies the account and the store through
 * context. Two sample collections feed the forms: `drawn` has a cover made of an icon and art, and
 * `photo` has a picture for its cover.
 */
import { StyleSheet } from 'react-native';
import { MadeUpPair } from '@/e2e/gallery/MadeUpPair';
import { Exhibit, Showcase } from '@/e2e/gallery/Showcase';
import { ActivityCollectionCard } from '@/features/catalogue/collections/ActivityCollectionCard';
import { ActivityCollectionCircle } from '@/features/catalogue/collections/ActivityCollectionCircle';
import { ActivityCollectionListItem } from '@/features/catalogue/collections/ActivityCollectionListItem';
import { ActivityCollectionRail } from '@/features/catalogue/collections/ActivityCollectionRail';
import { ActivityTone } from '@/features/catalogue/favourites/ActivityTone';
import { ScenarioCoversSection } from '@/features/catalogue/practices/ScenarioCoversSection';
import { MyNuancesCard } from '@/features/catalogue/questionnaire/MyNuancesCard';

/**
 * Opening a collection leaves the page as it is.
 */
const stay = () => {};
/**
 * Holds whole props, not just a collection, so one spread gives a component both the collection
 * and its handler. Props written after the spread, such as `square` or `adult`, add to it.
 */
const drawn = {
  collection: {
    id: 'new',
    title: 'Только для нас',
    count: 12,
    cover: { icon: 'moon', art: 'hug', variant: 1 },
  },
  onOpen: stay,
};
/**
 * Has no `count`, unlike the drawn one, so the forms are also seen without a number. `as const`
 * keeps 'nature' a literal and not any string.
 */
const photo = { id: 'walks', title: 'Прогулки', cover: { photo: 'nature' } } as const;

/** Forms of a collection, and other parts of the catalogue, that «Активности» doesn't show at present. */
export default function Collections() {
  // `MadeUpPair` has to stay outside `Showcase`, so that the samples in it can read the pair.
  // `MyNuancesCard` appears twice, with `firstTask` and without.
  return (
    <MadeUpPair>
      <Showcase>
        <Exhibit name="ActivityCollectionCard" row>
          <ActivityCollectionCard {...drawn} style={styles.card} />
          <ActivityCollectionCard {...drawn} square adult style={styles.card} />
          <ActivityCollectionCard {...drawn} game style={styles.card} />
          <ActivityCollectionCard collection={photo} onOpen={stay} compact adult style={styles.card} />
        </Exhibit>
        <Exhibit name="circles">
          <ActivityCollectionRail circles>
            <ActivityCollectionCircle {...drawn} />
            <ActivityCollectionCircle collection={photo} onOpen={stay} adult />
          </ActivityCollectionRail>
          <ActivityCollectionListItem {...drawn} circle />
        </Exhibit>
        <Exhibit name="MyNuancesCard">
          <MyNuancesCard firstTask onCollection={stay} />
          <MyNuancesCard onCollection={stay} />
        </Exhibit>
        <Exhibit name="ActivityTone" row>
          <ActivityTone tier="spicy" />
          <ActivityTone tier="extreme" />
          <ActivityTone humor />
        </Exhibit>
        <ScenarioCoversSection />
      </Showcase>
    </MadeUpPair>
  );
}

/**
 * The cards stand in a row that wraps, and this width makes them equal there, whatever their
 * titles.
 */
const styles = StyleSheet.create({ card: { width: 150 } });
