/*
 * Lists the collections of the guessing game, for a person to pick one. It keeps no choice of its
 * own: a tap gives the collection's id to `onChoose`, and what follows is up to the parent, which
 * can pass further sheets as children.
 */
import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { guessCollections } from '@/domain/catalogue/liveCatalogue';
import { ActivitySheet } from '@/features/activities/frame/ActivitySheet';
import { Icon, iconName } from '@/ui/icons/Icon';
import { Card } from '@/ui/kit/Card';
import { Row } from '@/ui/kit/Row';
import { Txt } from '@/ui/kit/Txt';
import { useModalMotion } from '@/ui/motion/useModalMotion';
import { C } from '@/ui/tokens';

type Props = {
  showsAdult: boolean;
  onChoose: (collectionId: string) => void;
  onClose: () => void;
  /** The sheets that open above this one. */
  children?: ReactNode;
};

export function GuessChooser({ showsAdult, onChoose, onClose, children }: Props) {
  // This sheet slides over the page with the rules, and the page itself doesn't move.
  const motion = useModalMotion(true, true, false);
  // Adult collections are left out entirely, not shown as locked. The caller decides through
  // `showsAdult`, since nothing here looks at the profile or at consent.
  const collections = guessCollections.filter(({ adult }) => showsAdult || !adult);
  // The children are drawn inside this sheet, so it has to stay mounted for as long as one of them
  // is open. A collection whose icon name isn't usable falls back to 'help-circle'.
  return (
    <ActivitySheet standard scene title="Выбери категорию вопросов" transition={motion} onClose={onClose}>
      <View style={styles.list}>
        {collections.map(({ id, title, cover }) => (
          <Card key={id} style={styles.collection} onPress={() => onChoose(id)}>
            <Row style={styles.row}>
              <Icon name={iconName(cover.icon, 'help-circle')} size={22} color={C.orange} />
              <Txt size={16} weight="medium" style={styles.title}>
                {title}
              </Txt>
              <Icon name="chevron-right" size={18} color={C.muted} />
            </Row>
          </Card>
        ))}
      </View>
      {children}
    </ActivitySheet>
  );
}

const styles = StyleSheet.create({
  list: { gap: 10 },
  collection: { padding: 18, backgroundColor: C.cardRaised },
  row: { gap: 14 },
  title: { flex: 1 },
});
