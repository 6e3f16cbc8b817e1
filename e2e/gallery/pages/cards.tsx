/*
 * Builds stacks of cards from the catalogue and shows them in two ways. A button picks a stack by
 * name, and `Stack` opens it in an `ActivitySheet`, while `Portal` turns the whole list, sorted by
 * length, in a bare `ActivityDeck`. Each of the two keeps its own `place` in its list and works
 * out the neighbouring cards from it. The store and the account around them are made once for the
 * module.
 */
import { useState, useSyncExternalStore } from 'react';
import { View } from 'react-native';
import { AccountContext, type AccountContextValue } from '@/cloud/account/useAccount';
import { catalogueCollections, collectionMaterials, materialCards } from '@/domain/catalogue/liveCatalogue';
import { Showcase } from '@/e2e/gallery/Showcase';
import { ActivityCardBackdrop } from '@/features/activities/deck/ActivityCardBackdrop';
import { ActivityDeck } from '@/features/activities/deck/ActivityDeck';
import { ActivityPortalFace } from '@/features/activities/deck/ActivityPortalFace';
import { ActivityPromptCard } from '@/features/activities/deck/ActivityPromptCard';
import { ActivitySheet } from '@/features/activities/frame/ActivitySheet';
import { createScreenStore } from '@/host/testing/screenStore';
import { type Store, StoreContext } from '@/store/storeContext';
import { pairState } from '@/store/testing/pairState';
import { ActivityActions } from '@/ui/activity/ActivityActions';
import type { CardPreview } from '@/ui/activity/cardNavigation';
import { stackColor } from '@/ui/activity/cardPalettes';
import { Button } from '@/ui/kit/Button';

/**
 * Flattens collections, their materials and the cards of those into one list, in catalogue order.
 * A prompt that belongs to two collections would appear twice, each time with its own category.
 */
const prompts = catalogueCollections.flatMap(({ id, title: category }) =>
  collectionMaterials(id).flatMap((material) =>
    materialCards(material).map(({ prompt }): CardPreview => ({ title: prompt, category })),
  ),
);
/**
 * The copy is needed because `sort` changes its array in place, and the stacks below count on
 * `prompts` in catalogue order.
 */
const byLength = [...prompts].sort((a, b) => a.title.length - b.title.length);

/**
 * The keys serve as button titles, as sheet headers and as the names that `Stack` compares, so a
 * renamed key must change there too. The first stack takes places 0, 97, 194 and so on, for a
 * spread over the catalogue. The long one is reversed to begin with the longest prompt. The
 * special one mixes cards with and without the optional fields.
 */
const stacks: Record<string, CardPreview[]> = {
  Вперемешку: prompts.filter((_, place) => place % 97 === 0),
  Короткие: byLength.slice(0, 5),
  Длинные: byLength.slice(-5).reverse(),
  Особые: [
    { title: 'Какой завтрак я выберу?', matched: true, category: 'Дурачимся' },
    { title: 'Горы или море?', matched: false, category: 'Каждый день' },
    { title: 'Пикник на крыше', description: 'Маршрут: https://example.com/roof', kindLabel: 'Свидание' },
    {
      title: 'Разговор без спешки',
      description: prompts
        .slice(0, 9)
        .map(({ title }) => title)
        .join(' '),
      kindLabel: 'Сценарий',
    },
    { title: 'Последняя карточка' },
  ],
};

/**
 * Lives outside the component, so a change made through `dispatch` survives when the page unmounts
 * and mounts again.
 */
const store = createScreenStore(pairState(), {});
/**
 * Has just an empty session. The cast hides the other fields, which are `undefined`.
 */
const account = { session: null } as unknown as AccountContextValue;

/** Stacks of real prompts in the frame of an activity, and an `ActivityDeck` by itself, without that frame. */
export default function Cards() {
  // Subscribes the page to the store, so that a dispatched action draws the cards again. The
  // context value below holds just `state` and `dispatch`, and its cast hides the rest of `Store`.
  const { state } = useSyncExternalStore(store.view.subscribe, store.view.get);
  const [open, setOpen] = useState<string>();
  // Stays `undefined` until a button is pressed, and then no sheet is mounted. Closing unmounts
  // `Stack`, so the next opening starts from its first card.
  const cards = open && stacks[open];
  return (
    <AccountContext value={account}>
      <StoreContext value={{ state, dispatch: store.dispatch } as Store}>
        <Showcase>
          {Object.keys(stacks).map((name) => (
            <Button key={name} title={name} variant="secondary" onPress={() => setOpen(name)} />
          ))}
          <Portal />
        </Showcase>
        {cards && <Stack name={open} cards={cards} onClose={() => setOpen(undefined)} />}
      </StoreContext>
    </AccountContext>
  );
}

/**
 * Derives what the sheet needs for navigation from `place`. In a stack of 5 at place 3, `progress`
 * is "4 / 5", `nextCount` is 1, and `nextStackPreviews` holds one card, because `slice` stops at
 * the end of the list. Two stacks add something of their own by name: a series, or a collection
 * title whose chooser closes the sheet.
 */
function Stack({ name, cards, onClose }: { name: string; cards: CardPreview[]; onClose: () => void }) {
  const [place, setPlace] = useState(0);
  // May be `undefined` as far as the types know, hence the `?.` below.
  const card = cards[place];
  return (
    <ActivitySheet
      onClose={onClose}
      headerTitle={name}
      materialTitle={card?.title}
      favorite={{ kind: card?.kindLabel === 'Свидание' ? 'date' : 'game', id: `card-${place}` }}
      navigation={{
        // Has no check of its own for the ends. It relies on the sheet to respect `canPrevious`
        // and `canNext`.
        previous: () => setPlace(place - 1),
        next: () => setPlace(place + 1),
        canPrevious: place > 0,
        canNext: place < cards.length - 1,
        stackPosition: place,
        nextCount: cards.length - 1 - place,
        progress: `${place + 1} / ${cards.length}`,
        previousPreview: cards[place - 1],
        nextPreview: cards[place + 1],
        nextStackPreviews: cards.slice(place + 1, place + 4),
        ...(name === 'Особые' && { series: { index: place, count: cards.length } }),
        ...(name === 'Короткие' && { collectionTitle: card?.category, chooseCollection: onClose }),
      }}
    >
      <ActivityPromptCard {...card} />
      <ActivityActions>
        <Button title="Ответить" onPress={onClose} />
      </ActivityActions>
    </ActivitySheet>
  );
}

function Portal() {
  // Starts at 1 so that there is a card on both sides at once.
  const [place, setPlace] = useState(1);
  const size = { width: 240, height: 280 };
  // Draws the card before (-1) or after (1) the current one. The deck takes its shape and its text
  // as separate layers, so this runs twice for each side. The colour depends on the card's own
  // place, so a neighbour keeps it on becoming the current card.
  const neighbour = (side: number, layer: 'shape' | 'text') => {
    // Past either end this is `undefined`: at place 0 the previous one would be `byLength[-1]`.
    // The deck then gets no neighbour on that side.
    const preview = byLength[place + side];
    return (
      preview && (
        <ActivityCardBackdrop
          {...size}
          preview={preview}
          layer={layer}
          stackColor={stackColor(place + side, 'rules')}
        />
      )
    );
  };
  return (
    <View style={{ width: size.width, alignSelf: 'center' }}>
      <ActivityDeck
        active
        height={size.height}
        contentKey={String(place)}
        canPrevious={place > 0}
        canNext={place < byLength.length - 1}
        previous={neighbour(-1, 'shape')}
        previousText={neighbour(-1, 'text')}
        next={neighbour(1, 'shape')}
        nextText={neighbour(1, 'text')}
        onNavigate={(direction) => setPlace(place + direction)}
      >
        <ActivityPortalFace
          {...size}
          active
          title={byLength[place]?.title}
          stackColor={stackColor(place, 'rules')}
        />
      </ActivityDeck>
    </View>
  );
}
