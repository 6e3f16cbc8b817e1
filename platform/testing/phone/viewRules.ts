import { StyleSheet, type ViewProps } from 'react-native';

type Parsers = Record<string, true | { process?(value: unknown): unknown } | undefined>;

// biome-ignore lint/suspicious/noReactNativeDeepImports: the phone's style parsers have no public name.
const parsers: Parsers = require('react-native/Libraries/Components/View/ReactNativeStyleAttributes').default;

/** Why a phone would not show this view of its own as it is meant. */
export function viewFaults(type: string, props: ViewProps & { onClick?: unknown }): string[] {
  const { style, children, tabIndex, accessible, onClick } = props;
  const faults = Object.entries(StyleSheet.flatten(style) ?? {}).flatMap(([name, value]) => {
    const reason = refusal(name, value);
    return reason ? [`The style \`${name}: ${JSON.stringify(value)}\` ${reason}`] : [];
  });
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
