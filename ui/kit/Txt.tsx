import { createElement, Fragment, type ReactNode, type Ref } from 'react';
import { StyleSheet, Text, type TextProps, type TextStyle } from 'react-native';
import { cutText } from '@/domain/language/cutText';
import { keepTogether } from '@/domain/language/lineBreaks';
import { laidOutApart } from '@/platform/screen/laidOutApart';
import { InlineIcon } from '@/ui/icons/Icon';
import { C, type F, text } from '@/ui/tokens';
import { splitAmounts, spokenAmounts } from './amounts';
import { useFontScaleKey } from './FontScaleProvider';

export type TxtProps = TextProps & {
  ref?: Ref<Text>;
  size?: number;
  color?: string;
  weight?: keyof typeof F;
  /** The most lines that show. */
  lines?: number;
  /** Lines of about the same length, as headings and centred texts have them anyway. */
  even?: boolean;
};

/** Every text of the application. An icon stands for the word in amounts such as «5 искр», and dashes become short. */
export function Txt(props: TxtProps) {
  const { children, size = 14, color = C.ink, weight, lines, style, even: asked, ...rest } = props;
  const live = rest['aria-live'] ?? (rest.role && spoken[rest.role]);
  const { textAlign, flex, flexShrink } = StyleSheet.flatten(style) ?? {};
  // A text that has to stay on one line gets no even lines: a browser would break it.
  const even = lines !== 1 && (asked || rest.role === 'heading' || textAlign === 'center');
  return (
    <Text
      key={useFontScaleKey()}
      // Android's texts don't know `aria-live`, which only views pass on there.
      accessibilityLiveRegion={live === 'off' ? 'none' : live}
      aria-label={typeof children === 'string' ? spokenAmounts(children) : undefined}
      numberOfLines={lines}
      maxFontSizeMultiplier={headingGrowth(size)}
      textBreakStrategy={even ? 'balanced' : undefined}
      {...rest}
      style={[
        text(size, color, weight),
        { lineHeight: 1.45 * size },
        even && (ofParagraphs(children) ? fullLines : evenLines),
        Boolean(flex || flexShrink) && shrinking,
        style,
      ]}
    >
      {written(lines && !rest.selectable ? beginningOf(children, lines) : children)}
    </Text>
  );
}

/** How texts with these roles are read out when they appear. A browser does that by itself, and Android doesn't. */
const spoken: Partial<Record<NonNullable<TextProps['role']>, 'assertive' | 'polite'>> = {
  alert: 'assertive',
  status: 'polite',
};

/**
 * No last line of a single word, in headings and centred texts. This is for browsers, a phone goes by
 * `textBreakStrategy`.
 */
const evenLines = { textWrap: 'balance' } as TextStyle;
/** The same for a text of several paragraphs, since a browser can't balance each of them by itself. */
const fullLines = { textWrap: 'pretty' } as TextStyle;
const ofParagraphs = (children: ReactNode) => typeof children === 'string' && children.includes('\n');
/** A browser would else keep a text as wide as its longest word, beyond its card. A phone breaks the word. */
const shrinking: TextStyle = { minWidth: 0 };

/** A heading is large already. If it grew with the system's font as running text does, its words would break. */
const headingGrowth = (size: number) => (size < 18 ? undefined : Math.max(1.2, 32 / size));

/** Cuts a text far behind the last line that shows. A browser would lay out all the hidden rest as well. */
const beginningOf = (children: ReactNode, lines: number): ReactNode =>
  typeof children === 'string' ? cutText(children, 1000 * lines) : children;

function written(children: ReactNode): ReactNode {
  if (Array.isArray(children)) return together(children.map(written));
  if (typeof children !== 'string') return children;
  if (laidOutApart && children.length > LONG) return together(inPieces(children, laidOutApart));
  const parts = splitAmounts(keepTogether(children.replaceAll('—', '–')));
  if (parts.length === 1) return parts[0];
  // Every second part is an amount.
  return together(parts.flatMap((part, index) => (index % 2 === 0 ? part : [`${part} `, spark])));
}

/** The most letters in one piece of a text. What people write to each other is hardly ever longer, and stays whole. */
const LONG = 5000;

/**
 * Cuts a long text into pieces, which a browser lays out one by one. Fifty pages in one piece may block the browser for
 * 10 s.
 */
function inPieces(text: string, style: TextStyle): ReactNode[] {
  const pieces: ReactNode[] = [];
  let rest = text;
  while (rest.length > LONG) {
    const most = cutText(rest, LONG);
    // A piece ends at the end of a paragraph. Only a paragraph of several pages is cut between two words.
    const end = most.lastIndexOf('\n') + 1 || most.lastIndexOf(' ') + 1 || most.length;
    pieces.push(createElement(Text, { style }, written(rest.slice(0, end))));
    rest = rest.slice(end);
  }
  return [...pieces, written(rest)];
}

/** Joins pieces that never change places, so that React asks for no keys. */
function together(pieces: ReactNode[]): ReactNode {
  return createElement(Fragment, null, ...pieces);
}

const spark = <InlineIcon name="cloud" />;
