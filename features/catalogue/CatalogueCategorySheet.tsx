/*
 * Shows one section of the catalogue as a full sheet. The id is looked up first among the guessing
 * games, whose rows report a game key, and otherwise among the ordinary sections, whose rows
 * report a collection id. Both kinds of rows get their order from the same hook, which draws it
 * once per mount, so the React keys decide when a new order is drawn.
 */
import { type ReactNode, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { catalogueSections, guessCollection, guessGameId } from '@/domain/catalogue/liveCatalogue';
import { shuffled } from '@/domain/recommendation/randomDraws';
import { useCatalogue } from '@/host/state/useCatalogue';
import { useApp } from '@/store/storeContext';
import { Icon, iconName } from '@/ui/icons/Icon';
import { Card } from '@/ui/kit/Card';
import { Txt } from '@/ui/kit/Txt';
import { Sheet } from '@/ui/sheet/Sheet';
import { C } from '@/ui/tokens';
import { ActivityCollectionListItem } from './collections/ActivityCollectionListItem';
import { ActivityCategoryIntro } from './intro/ActivityCategoryIntro';
import { activityCategoryHeadlines } from './intro/categoryIntros';
import { MyNuancesCard } from './questionnaire/MyNuancesCard';
import { catalogueSection, type Section } from './sections/catalogueSections';

type Props = {
  /** The id of the section to show. Without it the sheet is closed. */
  id?: string;
  onClose: () => void;
  onCollection: (id: string) => void;
  /** Gets "guess:" and the id of a collection of the guessing game. */
  onAuthored: (key: string) => void;
  onDailyCollection: () => void;
  /** What was opened from the sheet, and lies over it. */
  overlay?: ReactNode;
};

/** All collections of a section, shuffled anew at each opening. A section that has an intro begins with it. */
export function CatalogueCategorySheet({ id, ...props }: Props) {
  // The key remounts the content when the id changes, so another section starts with its own intro
  // and a fresh order. Closing unmounts it, which has the same effect at the next opening.
  return id ? <OpenCategory key={id} id={id} {...props} /> : null;
}

function OpenCategory({ id, onClose, overlay, ...ways }: Props & { id: string }) {
  // Serves as the key of the rows: when the active person changes, the rows are shuffled anew,
  // while `introPassed` lives here and is kept.
  const person = useApp().state.activePerson;
  const section = useCatalogue().read(() => catalogueSection(id));
  const [introPassed, setIntroPassed] = useState(false);
  const sheet = { visible: true, full: true, onClose, contentStyle: styles.list };

  // Has to come before the check for a missing section, so that a guessing game opens even if
  // `catalogueSection` finds nothing under its id.
  const guess = catalogueSections.filter((one) => one.kind === 'guess').find((one) => one.id === id);
  if (guess) {
    return (
      <Sheet {...sheet} title={guess.title} overlay={overlay}>
        <GuessRows key={person} ids={guess.collectionIds} onAuthored={ways.onAuthored} />
      </Sheet>
    );
  }
  if (!section) return null;

  // Undefined once the intro is passed, and also for a section without a headline, which therefore
  // shows its list at once.
  const headline = introPassed ? undefined : activityCategoryHeadlines[id];
  const layers = (overlay || headline) && (
    <>
      {overlay}
      {headline && (
        <ActivityCategoryIntro category={id} title={headline} onStart={() => setIntroPassed(true)} />
      )}
    </>
  );
  return (
    <Sheet {...sheet} title={section.title} overlay={layers || undefined}>
      {id === 'discover' && <MyNuancesCard list onCollection={ways.onDailyCollection} />}
      <CollectionRows key={person} section={section} onCollection={ways.onCollection} />
    </Sheet>
  );
}

/** Shuffles the items once and keeps that order. Items that a catalogue update adds later come last. */
function useDrawnOrder<Item extends { id: string }>(items: readonly Item[]): Item[] {
  // Only ids are kept, not items, so a catalogue update still shows its new texts in the old
  // order.
  const [drawn] = useState(() => shuffled(items, Math.random).map(({ id }) => id));
  // An unknown id ranks behind all drawn ones. With b, c, a drawn and a, b, c, d given, the places
  // are 2, 0, 1 and 3, and the list reads b, c, a, d. Several new items share the last place and
  // keep their catalogue order, since the sort is stable.
  const place = ({ id }: Item) => (drawn.includes(id) ? drawn.indexOf(id) : drawn.length);
  // Sorts a copy, because `sort` works in place and the items belong to the caller.
  return [...items].sort((a, b) => place(a) - place(b));
}

function CollectionRows({ section, onCollection }: Pick<Props, 'onCollection'> & { section: Section }) {
  const { icon, presentation } = section.category;
  return useDrawnOrder(section.entries).map((entry) => (
    <ActivityCollectionListItem
      key={entry.id}
      collection={entry}
      icon={icon}
      circle={presentation === 'circles'}
      adult={entry.adult}
      onOpen={() => onCollection(entry.id)}
    />
  ));
}

function GuessRows({ ids, onAuthored }: Pick<Props, 'onAuthored'> & { ids: readonly string[] }) {
  // An id whose collection is not found becomes an empty list, which `flatMap` drops, so it leaves
  // no blank row.
  return useDrawnOrder(ids.flatMap((id) => guessCollection(id) ?? [])).map(({ id, title, cover }) => (
    <Card key={id} onPress={() => onAuthored(guessGameId(id))}>
      <View style={styles.guess}>
        <Icon name={iconName(cover.icon, 'help-circle')} size={22} color={C.sageDark} />
        <Txt size={16} style={styles.guessTitle}>
          {title}
        </Txt>
        <Icon name="chevron-right" size={18} color={C.muted} />
      </View>
    </Card>
  ));
}

const styles = StyleSheet.create({
  list: { gap: 10 },
  guess: { flexDirection: 'row', alignItems: 'center', gap: 14, padding: 18 },
  guessTitle: { flex: 1 },
});
