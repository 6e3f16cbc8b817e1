/*
 * Shows the rules stored with a game as styled text. `rulesParagraphs` splits them and gives each
 * paragraph a level, `looks` turns the level into text props, and `WishRulesPage` puts the result
 * on a side page with notes from the caller below it.
 */
import type { ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { useGenderText } from '@/cloud/account/useGenderText';
import type { WishCardGame } from '@/domain/records/games';
import { Txt } from '@/ui/kit/Txt';
import { rulesParagraphs } from './rulesParagraphs';
import { SidePage } from './SidePage';

/**
 * The keys have to match the levels of `RulesParagraph`, which pick the look directly.
 */
const looks = {
  heading: { role: 'heading', size: 20, weight: 'serif' },
  subheading: { role: 'heading', size: 16, weight: 'medium' },
  body: { size: 14 },
} as const;

export function WishRules({ text, part }: { text: string; part: 1 | 2 }) {
  // The wording is adapted after the split, so it can't affect which lines count as headings.
  const worded = useGenderText();
  return (
    <View style={styles.rules}>
      {rulesParagraphs(text, part).map((paragraph, place) => (
        <Txt
          // biome-ignore lint/suspicious/noArrayIndexKey: a game's rules never change
          key={place}
          {...looks[paragraph.level]}
          style={place > 0 && paragraph.level !== 'body' && styles.spaced}
        >
          {worded(paragraph.text)}
        </Txt>
      ))}
    </View>
  );
}

type PageProps = {
  wish: WishCardGame;
  onClose: () => void;
  children: ReactNode;
};

/**
 * No `onPress` is passed, so the button just closes the page.
 */
export function WishRulesPage({ wish, onClose, children }: PageProps) {
  return (
    <SidePage title="Правила игры" button="Понятно" onClose={onClose}>
      <WishRules text={wish.rules} part={wish.part} />
      {children}
    </SidePage>
  );
}

/**
 * A later heading or subheading stands 22 below the text before it, from the gap of 10 and the
 * margin of 12. The first paragraph gets no margin.
 */
const styles = StyleSheet.create({
  rules: { gap: 10 },
  spaced: { marginTop: 12 },
});
