import { type Ref, useLayoutEffect, useState } from 'react';
import {
  ScrollView,
  StyleSheet,
  type Text,
  type TextStyle,
  useWindowDimensions,
  View,
  type ViewStyle,
} from 'react-native';
import { useGenderText } from '@/cloud/account/useGenderText';
import type { Person } from '@/domain/base/common';
import { extractLinkURLs } from '@/domain/links/linkPreview';
import { shownHost } from '@/features/space/links/shownHost';
import { keyboard } from '@/platform/input/keyboard';
import { openLink } from '@/platform/outside/openLink';
import { useLatest } from '@/platform/running/useLatest';
import { activityCardInk, stackColor as colorInStack } from '@/ui/activity/cardPalettes';
import { STACK_FOOTER_HEIGHT } from '@/ui/activity/cardStack';
import { closeTextMetrics, wholeWordFont } from '@/ui/activity/cardText';
import { fadingEdges } from '@/ui/glass/fadingEdges';
import { Txt, type TxtProps } from '@/ui/kit/Txt';
import { Pressable } from '@/ui/motion/Pressable';
import { GROWTH } from '@/ui/tokens';
import { ActivityCardSurface } from './ActivityCardSurface';
import { useActivityCardFont } from './cardContexts';
import { MatchChip, matchStatus } from './MatchChip';

export const PORTAL = {
  /** The colour of quiet text beside the cards. */
  muted: '#B9A6AC',
  /** The smallest size of a title. */
  minimumFont: 12,
} as const;

export type PortalFaceProps = {
  title?: string;
  description?: string;
  /** The title is somebody's own words, so its endings aren't adapted to the reader's gender. */
  literal?: boolean;
  /** Whom the texts speak to, if not the reader. */
  genderPerson?: Person;
  /** A small line above the title. */
  eyebrow?: string;
  /** A note under the `eyebrow`, in smaller letters and centred. */
  detail?: string;
  /** In the guessing game, once both have answered: whether the guess was right. */
  matched?: boolean;
  width: number;
  height: number;
  /** The height that the text leaves free at the bottom, for buttons or a hint. */
  footerHeight?: number;
  /** Whether this is the front card and its links may be pressed. */
  active?: boolean;
  /** Whether this is a neighbouring card, which is only to be looked at. */
  preview?: boolean;
  /** A deck draws the paper of a neighbouring card (`shape`) apart from its text, which fades in later. */
  layer?: 'both' | 'shape' | 'text';
  onScrollableChange?: (scrollable: boolean) => void;
  titleFontLimit?: number;
  textAlign?: TextStyle['textAlign'];
  /** Only for a text with an `eyebrow`. Other texts are centred anyway. */
  verticalAlign?: 'center';
  stackColor?: string;
  titleRef?: Ref<Text>;
  /** The actions that a screen reader offers at the title, such as to go to the next card. */
  actions?: Pick<TxtProps, 'accessibilityActions' | 'onAccessibilityAction'>;
  /** Has no effect: every address in the text gets a row with its link anyway. */
  links?: boolean;
};

/**
 * How high the fade is at the bottom of a text that scrolls. It covers a whole line: a text cut off right after a line
 * would look complete.
 */
const FADE = 24;

/** The face of a card: its paper, and its text as large as it fits. */
export function ActivityPortalFace(props: PortalFaceProps) {
  const { width, height, active, preview, layer = 'both' } = props;
  const color = props.stackColor ?? colorInStack(0);
  const usable = Boolean(active && !preview);
  return (
    <View
      onStartShouldSetResponderCapture={() => {
        if (usable) keyboard.dismiss();
        return false;
      }}
      style={{ width, height }}
    >
      {layer !== 'text' && <ActivityCardSurface color={color} />}
      {layer !== 'shape' && <Copy {...props} color={color} usable={usable} />}
    </View>
  );
}

function Copy({ titleRef, ...props }: PortalFaceProps & { color: string; usable: boolean }) {
  const { width, height, detail, matched, titleFontLimit, usable, onScrollableChange } = props;
  const { footerHeight = STACK_FOOTER_HEIGHT, textAlign = 'left' } = props;
  const worded = useGenderText(props.genderPerson);
  const title = (props.literal ? props.title : worded(props.title)) ?? '';
  const eyebrow = worded(props.eyebrow);
  const told = worded(props.description) ?? '';
  const scale = Math.max(1, useWindowDimensions().fontScale);
  // A text of one sentence may have itself as its title, without the full stop. It isn't shown twice.
  const more = told === title || told === `${title}.` ? '' : told;

  const status = matched === undefined ? undefined : matchStatus(matched);
  const meta = [eyebrow, detail, status].filter(Boolean).join('\n');
  const metricsWith = (body: string) => closeTextMetrics(width, height, title, body, meta, footerHeight);
  const spaced = metricsWith(more);
  // A text that scrolls loses its empty lines: an empty line at the lower edge would hide that there is more text. With
  // a larger system font, which `closeTextMetrics` doesn't consider, every text counts as scrolling.
  const scrolling = scale > 1 || spaced.overflow;
  const description = scrolling ? more.replace(/\n\n+/g, '\n') : more;
  const fitted = description === more ? spaced : metricsWith(description);
  // The font setting raises only the smallest size that a title may have.
  const least = PORTAL.minimumFont * scale;
  const fade = FADE * Math.min(scale, GROWTH.heading);
  const foot = fadingEdges(fade);
  const largest = Math.min(fitted.font, titleFontLimit ?? fitted.font);
  const size = wholeWordFont(title, Math.max(least, largest), fitted.copyWidth);

  // Until the drawn text has been measured, the estimate in `fitted` says whether it has to scroll.
  const setting = JSON.stringify([title, description, meta, width, height, size, footerHeight]);
  const [measured, setMeasured] = useState<{ setting: string; scrolls: boolean }>();
  const scrolls = measured?.setting === setting ? measured.scrolls : fitted.overflow;
  const report = useLatest((value: boolean) => onScrollableChange?.(value));
  useLayoutEffect(() => {
    report(scrolls);
  }, [scrolls, report]);

  const { light, ink, muted } = activityCardInk(props.color);
  const font = useActivityCardFont();
  const body = font && { fontFamily: font.body };
  const centred = !fitted.overflow && (props.verticalAlign === 'center' || !eyebrow);
  return (
    <ScrollView
      // Each new text gets a new ScrollView, which begins at its top and is measured anew.
      key={setting}
      testID={props.preview ? undefined : 'activity-card-copy'}
      scrollEnabled={scrolls}
      nestedScrollEnabled
      fadingEdgeLength={scrolls ? foot.fadingEdgeLength : 0}
      bounces={false}
      overScrollMode="never"
      showsVerticalScrollIndicator={false}
      keyboardShouldPersistTaps="handled"
      style={[
        styles.copy,
        { width: fitted.copyWidth, height: fitted.copyHeight },
        scrolls && [styles.scrolling, foot.style],
      ]}
      contentContainerStyle={[styles.content, centred && styles.centred, scrolls && { paddingBottom: fade }]}
    >
      <View
        testID={props.preview ? undefined : 'activity-card-column'}
        onLayout={({ nativeEvent: { layout } }) => {
          const longer = layout.height > fitted.copyHeight + 2;
          if (longer !== scrolls) setMeasured({ setting, scrolls: longer });
        }}
        style={styles.column}
      >
        {eyebrow ? (
          <Txt
            color={muted}
            maxFontSizeMultiplier={GROWTH.heading}
            style={[styles.eyebrow, body, { textAlign }]}
          >
            {eyebrow}
          </Txt>
        ) : null}
        {matched !== undefined && <MatchChip matched={matched} light={light} textStyle={body} />}
        {detail ? (
          <Txt size={11} color={muted} style={[styles.detail, body]}>
            {detail}
          </Txt>
        ) : null}
        {title ? (
          <Txt
            {...props.actions}
            ref={titleRef}
            // Only a short title gets lines of even length. A long one fills the width of the card.
            even={title.length < 40}
            size={size}
            allowFontScaling={false}
            color={ink}
            style={[
              styles.title,
              font && { fontFamily: font.title },
              { lineHeight: Math.round(1.2 * size), textAlign },
            ]}
          >
            {title}
          </Txt>
        ) : null}
        {description ? (
          <Txt
            color={muted}
            maxFontSizeMultiplier={GROWTH.heading}
            style={[styles.description, body, { textAlign }]}
          >
            {description}
          </Txt>
        ) : null}
        {extractLinkURLs(`${title}\n${description}`).map((url) => (
          <LinkRow key={url} url={url} color={muted} disabled={!usable} />
        ))}
      </View>
    </ScrollView>
  );
}

function LinkRow({ url, color, disabled }: { url: string; color: string; disabled: boolean }) {
  const host = shownHost(url);
  return (
    <Pressable
      role="link"
      aria-label={`Открыть ${host}`}
      disabled={disabled}
      onPress={() => {
        // If the link can't be opened, no message is needed: the address can be read on the card.
        openLink(url).catch(() => {});
      }}
      style={styles.link}
    >
      <Txt size={12} color={color} lines={1} style={styles.underlined}>
        {`${host} ↗`}
      </Txt>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  copy: { flexGrow: 0, flexShrink: 0, alignSelf: 'center', marginTop: 24 },
  // Otherwise a browser would also take sideways drags for scrolling, and the card couldn't be swiped.
  scrolling: {
    touchAction: 'pan-y',
  } as ViewStyle,
  content: { flexGrow: 1 },
  centred: { justifyContent: 'center' },
  column: { gap: 12 },
  eyebrow: { lineHeight: 21, marginBottom: 4 },
  detail: { lineHeight: 17, textAlign: 'center' },
  title: { fontFamily: 'Lora_400Regular', letterSpacing: -0.65 },
  description: { lineHeight: 21 },
  link: { height: 44, justifyContent: 'center' },
  underlined: { textDecorationLine: 'underline' },
});
