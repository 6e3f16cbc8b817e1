import { type ReactNode, type Ref, useImperativeHandle, useRef } from 'react';
import { StyleSheet, View } from 'react-native';
import { useLatest } from '@/platform/running/useLatest';
import { Icon, type IconName } from '@/ui/icons/Icon';
import { Row } from '@/ui/kit/Row';
import { Txt } from '@/ui/kit/Txt';
import { SheetActionAlignmentContext } from '@/ui/menuContexts';
import { Sheet } from '@/ui/sheet/Sheet';
import type { SheetCloseHandle, SheetCloseProps } from '@/ui/sheet/useSheetClose';
import { C } from '@/ui/tokens';
import { LostConnection } from './LostConnection';

/** Closes the sheet and then calls the action, in place of `onClose`. Of two calls only the first counts. */
export type DismissThen = (action: () => void) => void;

type Props = Pick<SheetCloseProps, 'onClose' | 'beforeClose'> & {
  title: string;
  description: string;
  icon?: IconName;
  iconInTitle?: boolean;
  children?: ReactNode | ((dismissThen: DismissThen) => ReactNode);
  closeHandle?: Ref<SheetCloseHandle>;
  /** Leaves out `LostConnection`, since no partner is awaited: the game is over, or the invitation isn't sent yet. */
  still?: boolean;
};

/** Tells what a game is waiting for, or that its invitation has run out. */
export function GameStatusSheet(props: Props) {
  const {
    title,
    description,
    icon = 'users',
    iconInTitle,
    onClose,
    beforeClose,
    closeHandle,
    still,
    children,
  } = props;
  const sheet = useRef<SheetCloseHandle>(null);
  const pending = useRef<() => void>(null);
  useImperativeHandle(closeHandle, () => ({ dismiss: (after) => sheet.current?.dismiss(after) }), []);

  const dismissThen = useLatest((action: () => void) => {
    if (pending.current) return;
    pending.current = action;
    sheet.current?.dismiss();
  });
  const closed = () => {
    const action = pending.current ?? onClose;
    pending.current = null;
    action();
  };

  const heading = (
    <Row style={styles.heading}>
      <Icon name={icon} size={21} />
      <Txt role="heading" size={23} weight="serif" style={styles.title}>
        {title}
      </Txt>
    </Row>
  );
  return (
    <Sheet
      visible
      name={title}
      title={iconInTitle ? heading : title}
      closeHandle={sheet}
      beforeClose={beforeClose}
      onClose={closed}
    >
      <SheetActionAlignmentContext value="center">
        <View style={styles.body}>
          {!iconInTitle && <Icon name={icon} size={28} color={C.orange} />}
          <Txt size={15} color={C.muted}>
            {description}
          </Txt>
          {!still && <LostConnection leading />}
          <Content dismissThen={dismissThen}>{children}</Content>
        </View>
      </SheetActionAlignmentContext>
    </Sheet>
  );
}

function Content({ children, dismissThen }: Pick<Props, 'children'> & { dismissThen: DismissThen }) {
  return typeof children === 'function' ? children(dismissThen) : children;
}

const styles = StyleSheet.create({
  heading: { flex: 1, gap: 10 },
  title: { flex: 1 },
  body: { gap: 14 },
});
