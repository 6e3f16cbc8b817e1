/*
 * Turns the plain text of a game's rules into a page. The text is worded, gets the partner's name
 * and is cut into paragraphs at blank lines. One set of sizes is then chosen from all the
 * paragraphs and the window together, so the whole page shares it. Each paragraph decides for
 * itself whether it is a list or running text.
 */
import { useContext } from 'react';
import { StyleSheet, useWindowDimensions, View } from 'react-native';
import { useGenderText } from '@/cloud/account/useGenderText';
import { asWordWithin, memberName, otherPerson } from '@/domain/pair/persons';
import { PARTNER_NAME } from '@/features/games/texts/gameRules';
import { useApp } from '@/store/storeContext';
import { ActivityMediaActive } from '@/ui/activity/activityContexts';
import { useArticleLayout } from '@/ui/activity/useArticleLayout';
import { Txt } from '@/ui/kit/Txt';
import { C } from '@/ui/tokens';
import { fittingType, type RulesType, usualType } from './rulesType';

type Props = { text: string; minutes?: string; adult?: boolean; quietHeading?: boolean };

/** The rules of a game as a page. The partner's name is put in where the text has the placeholder `PARTNER_NAME`. */
export function GameRulesContent({ text, minutes, adult, quietHeading }: Props) {
  const { state } = useApp();
  const worded = useGenderText();
  useArticleLayout(useContext(ActivityMediaActive));

  const partner = memberName(state, otherPerson(state.activePerson));
  // The name is put in last, so that nothing in it is taken for a placeholder.
  const named = text.split(PARTNER_NAME).map((piece) => worded(piece));
  // `split` has removed the placeholders, so joining with the name puts it exactly where they
  // stood. The pattern also takes a line of nothing but spaces as a blank one.
  const paragraphs = asWordWithin(named.join(partner)).split(/\n *\n/);
  // The usual sizes step in when `fittingType` gives none for these paragraphs and this window.
  const type = fittingType(paragraphs, useWindowDimensions()) ?? usualType;
  // A missing duration and a false `adult` are filtered out: "6 мин" for adults gives "6 мин ·
  // 18+". With neither, the text is empty and its line isn't drawn.
  const details = [minutes, adult && '18+'].filter(Boolean).join(' · ');
  return (
    <View style={{ gap: type.gap }}>
      <View style={styles.head}>
        <Txt role="heading" {...(quietHeading ? headings.quiet : headings.large)}>
          Правила игры
        </Txt>
        {details ? <Txt color={C.muted}>{details}</Txt> : null}
      </View>
      {paragraphs.map((paragraph) => (
        <Paragraph key={paragraph} text={paragraph} type={type} />
      ))}
    </View>
  );
}

/**
 * Draws a list line by line. A line that starts with "• " loses these two characters and gets the
 * bullet as a separate element, so wrapped text stays clear of it. Other lines in a list are
 * muted, such as a lead-in above the bullets.
 */
function Paragraph({ text, type }: { text: string; type: RulesType }) {
  const { size } = type;
  // With the `m` flag `^` matches at the start of every line, so one bullet line anywhere makes
  // the paragraph a list.
  if (!/^•/m.test(text)) return <Txt size={size}>{text}</Txt>;
  return (
    <View style={{ gap: type.itemGap }}>
      {text.split('\n').map((line) =>
        line.startsWith('• ') ? (
          <View key={line} style={styles.item}>
            <Txt aria-hidden size={size} color={C.sageDark}>
              •
            </Txt>
            <Txt size={size} style={styles.itemText}>
              {line.slice(2)}
            </Txt>
          </View>
        ) : (
          <Txt key={line} color={C.muted}>
            {line}
          </Txt>
        ),
      )}
    </View>
  );
}

const headings = {
  large: { size: 30, weight: 'serif', style: { lineHeight: 38 } },
  quiet: { size: 18, weight: 'medium', color: C.muted },
} as const;

const styles = StyleSheet.create({
  head: { gap: 4 },
  item: { flexDirection: 'row', gap: 10 },
  itemText: { flex: 1 },
});
