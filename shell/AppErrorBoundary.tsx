import { Component, type ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { removeCopies } from '@/cloud/account/snapshotCache';
import { reportRenderCrash } from '@/cloud/analytics/deviceAnalytics';
import { reportDiagnostic } from '@/cloud/analytics/deviceDiagnostics';
import { storage } from '@/platform/storage/storage';
import { Button } from '@/ui/kit/Button';
import { Txt } from '@/ui/kit/Txt';
import { C } from '@/ui/tokens';

type Props = { children: ReactNode };
type State = { failed: boolean };

/**
 * Shows a message in place of the whole application when something in it can't be drawn. The first new attempt uses
 * what the device has stored of the account. That may be the cause, so the next attempt removes it and asks the server.
 *
 * It stands outside of all providers, so what it shows must need none.
 */
export class AppErrorBoundary extends Component<Props, State> {
  override state: State = { failed: false };
  private attempts = 0;

  static getDerivedStateFromError(): State {
    return { failed: true };
  }

  override componentDidCatch(error: unknown): void {
    reportDiagnostic('render_error', true);
    reportRenderCrash(error);
  }

  private tryAgain = async () => {
    this.attempts += 1;
    if (this.attempts > 1) await removeCopies(storage);
    this.setState({ failed: false });
  };

  override render(): ReactNode {
    if (!this.state.failed) return this.props.children;
    return (
      <View style={styles.page}>
        <Txt role="heading" size={28} weight="serif" style={styles.centred}>
          Не удалось открыть экран.
        </Txt>
        <Txt size={14} color={C.muted} style={styles.centred}>
          Попробуй ещё раз. Сохранённые данные остаются на месте.
        </Txt>
        <Button title="Попробовать ещё раз" onPress={this.tryAgain} />
      </View>
    );
  }
}

const styles = StyleSheet.create({
  page: {
    flex: 1,
    alignItems: 'center',
    justifyContent: 'center',
    gap: 16,
    padding: 24,
    backgroundColor: C.paper,
  },
  centred: { textAlign: 'center' },
});
