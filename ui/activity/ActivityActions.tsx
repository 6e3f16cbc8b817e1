/*
 * Hands its children to the registry from context and renders nothing itself; without a registry
 * the children render in place and keep their own margins.
 */
import {
  Children,
  cloneElement,
  isValidElement,
  type ReactElement,
  type ReactNode,
  useContext,
  useId,
  useLayoutEffect,
  useMemo,
} from 'react';
import type { StyleProp, ViewStyle } from 'react-native';
import { ActivityActionContext } from './activityContexts';

type Props = {
  children: ReactNode;
  /** Lower ones come first. */
  order?: number;
  fullWidth?: boolean;
};

/** Buttons for the band at the bottom of the sheet. Without such a band they are drawn right here. */
export function ActivityActions({ children, order = 0, fullWidth = false }: Props) {
  const registry = useContext(ActivityActionContext);
  const id = useId();
  // Stays the same node until `children` changes. A fresh clone on each render would make the
  // effect below register again every time.
  const node = useMemo(() => Children.map(children, withoutMargins), [children]);

  useLayoutEffect(() => {
    // The cleanup also runs before a changed registration is set, so the id is briefly null in
    // between.
    if (!registry) return;
    registry.set(id, { node, order, fullWidth });
    return () => registry.set(id, null);
  }, [registry, id, node, order, fullWidth]);

  return registry ? null : children;
}

type Style = StyleProp<ViewStyle>;
type Styled = ReactElement<{ style?: Style | ((state: unknown) => Style) }>;

const flat = { marginTop: 0, marginBottom: 0 };

function withoutMargins(child: ReactNode): ReactNode {
  if (!isValidElement(child)) return child;
  const { style } = (child as Styled).props;
  // `flat` comes last to win over the child's own vertical margins.
  return cloneElement(child as Styled, {
    style: typeof style === 'function' ? (state) => [style(state), flat] : [style, flat],
  });
}
