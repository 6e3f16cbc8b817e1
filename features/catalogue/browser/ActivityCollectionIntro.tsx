import { useRef } from 'react';
import { View } from 'react-native';
import type { DeckCommands } from '@/features/activities/deck/ActivityDeck';
import { ActivityPromptCard } from '@/features/activities/deck/ActivityPromptCard';
import { ActivityActions } from '@/ui/activity/ActivityActions';
import { Button } from '@/ui/kit/Button';

type Props = { title: string; description?: string; category?: string; onStart: () => void };

/** The card that lies on top of a collection and introduces it. The button moves it away as a swipe does. */
export function ActivityCollectionIntro({ title, description, category, onStart }: Props) {
  const deck = useRef<DeckCommands>(null);
  return (
    <View testID="activity-collection-intro">
      <ActivityPromptCard
        title={title}
        description={description}
        category={category}
        hideCategory
        textAlign="center"
        titleFontLimit={32}
        deckCommands={deck}
      />
      <ActivityActions fullWidth>
        <Button title="Начать" onPress={() => (deck.current ? deck.current.go(1) : onStart())} />
      </ActivityActions>
    </View>
  );
}
