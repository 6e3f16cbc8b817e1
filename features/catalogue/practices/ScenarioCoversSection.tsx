/*
 * Offers the cards that have a recorded practice as a horizontal rail and opens the guided
 * practice over them. The cards come ready from `scenarioCoverCards`; this section filters and
 * draws them. Its single piece of state remembers for whom the practice was opened, and it is
 * checked against the active person and the tab on each render.
 */
import { useState } from 'react';
import { Image, StyleSheet, useWindowDimensions, View } from 'react-native';
import { GuidedPracticeScreen } from '@/features/activities/practice/GuidedPracticeScreen';
import { cataloguePresentationConfig } from '@/features/activities/tiles/cataloguePresentationConfig';
import { openTile } from '@/features/activities/tiles/tileProps';
import { ActivityCatalogueHeading } from '@/features/catalogue/collections/ActivityCatalogueHeading';
import { ActivityCollectionRail } from '@/features/catalogue/collections/ActivityCollectionRail';
import { tileScale } from '@/features/catalogue/collections/tileLayouts';
import { useApp } from '@/store/storeContext';
import { Icon } from '@/ui/icons/Icon';
import { Row } from '@/ui/kit/Row';
import { Txt } from '@/ui/kit/Txt';
import { MotionPressable } from '@/ui/motion/MotionPressable';
import { C, GROWTH } from '@/ui/tokens';
import { scenarioCoverCards } from './scenarioCovers';

/**
 * Computed once when the module loads, since the cards are constants. Cards without a `practice`
 * are left out, so no tile leads nowhere.
 */
const playable = scenarioCoverCards.filter(({ practice }) => practice);

/** The guided practices. An open practice ends when the person leaves the tab, and stays closed when they return. */
export function ScenarioCoversSection({ active = true }: { active?: boolean }) {
  const person = useApp().state.activePerson;
  const scale = tileScale(useWindowDimensions().fontScale);
  // Holds the person who opened the practice instead of a plain flag, so that a change of person
  // can be noticed. It doesn't record which card was pressed.
  const [openFor, setOpenFor] = useState<string>();
  // Resetting during render makes React render again before anything is shown, so an effect's
  // extra frame is avoided. If 'me' opened the practice and the active person becomes 'partner',
  // the two differ and it closes. The condition is false after the reset, which prevents a loop.
  if (openFor && (!active || openFor !== person)) setOpenFor(undefined);

  // Width and minimum height grow by the same factor, so larger text still fits: at a scale of 1.5
  // the minimum height is 177.
  const size = { width: cataloguePresentationConfig.artworkWidth * scale, minHeight: 118 * scale };
  return (
    <>
      <ActivityCatalogueHeading title="Практики" />
      <ActivityCollectionRail id="scenario-covers">
        {playable.map(({ id, title, mode, image }) => (
          <MotionPressable
            key={id}
            role="button"
            aria-label={`${title}, ${mode}`}
            onPress={() => openTile(() => setOpenFor(person))}
            style={[styles.card, size]}
          >
            <Image aria-hidden source={image} style={styles.picture} />
            <Icon name="wind" size={22} color={C.sageDark} />
            <View>
              <Txt size={15} maxFontSizeMultiplier={GROWTH.tile}>
                {title}
              </Txt>
              <Row style={styles.mode}>
                <Icon name="headphones" size={12} color={C.muted} />
                <Txt size={11} color={C.muted}>
                  {mode}
                </Txt>
              </Row>
            </View>
          </MotionPressable>
        ))}
      </ActivityCollectionRail>
      {openFor && <GuidedPracticeScreen key={person} onClose={() => setOpenFor(undefined)} />}
    </>
  );
}

/**
 * The 'auto' sizes override the bundled image's own dimensions, so that the absolute edges stretch
 * it over the card. `overflow` then clips it to the rounded corners.
 */
const styles = StyleSheet.create({
  card: {
    justifyContent: 'space-between',
    gap: 8,
    padding: 13,
    borderRadius: 20,
    overflow: 'hidden',
    backgroundColor: C.blue,
  },
  picture: { ...StyleSheet.absoluteFill, width: 'auto', height: 'auto', opacity: 0.25 },
  mode: { gap: 5, marginTop: 4 },
});
