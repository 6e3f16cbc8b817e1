import { StyleSheet, type TextStyle, type ViewProps } from 'react-native';

type Parsers = Record<string, true | { process?(value: unknown): unknown } | undefined>;

// biome-ignore lint/suspicious/noReactNativeDeepImports: the phone's style parsers have no public name.
const parsers: Parsers = require('react-native/Libraries/Components/View/ReactNativeStyleAttributes').default;

/** What would keep a phone from showing this native view as intended. */
export function viewFaults(type: string, props: ViewProps & { onClick?: unknown }): string[] {
  const { style, children, tabIndex, accessible, onClick } = props;
  const faults = Object.entries(StyleSheet.flatten(style) ?? {}).flatMap(([name, value]) => {
    const reason = refusal(name, value);
    return reason ? [`The style \`${name}: ${JSON.stringify(value)}\` ${reason}`] : [];
  });
  const { fontStyle, fontFamily = '_', ...box } = StyleSheet.flatten<TextStyle>(style) ?? {};
  // Each weight of our fonts is registered as a family of its own, such as "Manrope_700Bold".
  if (fontStyle === 'italic' && fontFamily.includes('_')) {
    faults.push("An italic takes the phone's own typeface: see `slanted`");
  }
  const isHeader = box.position === 'absolute' && box.top === 0 && box.zIndex && box.bottom === undefined;
  if (isHeader && box.left === 0 && box.right === 0 && box.pointerEvents !== 'none') {
    faults.push('A screen reader comes to this header after all of its page: see `readFirst`');
  }
  const text = [children].flat().find(isText);
  if (type === 'View' && text !== undefined) faults.push(`The text "${text}" stands outside a Txt`);
  if (tabIndex === -1 && onClick && accessible !== false) {
    faults.push(
      `A \`tabIndex\` takes the press of "${props['aria-label']}" from screen readers: see \`tabStop\``,
    );
  }
  if (
    (props.role === 'alert' || props.role === 'status') &&
    !props.accessibilityLiveRegion &&
    !props['aria-live']
  ) {
    faults.push(`Nobody hears of "${props['aria-label'] ?? text}": the role needs an \`aria-live\``);
  }
  const { testID, collapsable, 'aria-live': live = props.accessibilityLiveRegion } = props;
  const isDrawn = accessible || collapsable === false || testID || box.backgroundColor;
  if (type === 'View' && live && live !== 'off' && live !== 'none' && !isDrawn) {
    faults.push(
      'A plain view is only a place on the phone, and its `aria-live` is lost: `collapsable={false}`',
    );
  }
  return faults;
}

function refusal(name: string, value: unknown): string | undefined {
  const parser = parsers[name];
  if (!value || value === 'none' || typeof parser !== 'object' || !parser.process) return undefined;
  try {
    const parsed = parser.process(value);
    const lost = parsed === undefined || (Array.isArray(parsed) && parsed.length === 0);
    return lost && typeof value === 'string' ? 'means nothing to the phone' : undefined;
  } catch (error) {
    return `throws: ${(error as Error).message}`;
  }
}

const isText = (child: unknown) => typeof child === 'number' || (typeof child === 'string' && child !== '');
