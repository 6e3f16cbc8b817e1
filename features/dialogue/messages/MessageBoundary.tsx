import { Component, type ReactNode } from 'react';
import { View } from 'react-native';
import { reportDiagnostic } from '@/cloud/analytics/deviceDiagnostics';
import type { ChatMessage } from '@/domain/records/dialogue';
import { CHAT_BUBBLE_INSET, eventCardSurface } from '@/features/dialogue/bubbles/messageLook';
import { Txt } from '@/ui/kit/Txt';
import { C } from '@/ui/tokens';

type Props = { message: ChatMessage; children: ReactNode };
type State = { message?: ChatMessage; failed: boolean };

/** If drawing a message fails, only its text shows, and it can still be deleted. The other messages aren't affected. */
export class MessageBoundary extends Component<Props, State> {
  override state: State = { failed: false };

  /** When the message has changed, it is drawn normally again. */
  static getDerivedStateFromProps({ message }: Props, state: State): State | null {
    return message === state.message ? null : { message, failed: false };
  }

  static getDerivedStateFromError(): Partial<State> {
    return { failed: true };
  }

  override componentDidCatch(): void {
    reportDiagnostic('render_error');
  }

  override render(): ReactNode {
    if (!this.state.failed) return this.props.children;
    // With a `scenarioSessionId`, the text can contain an answer that isn't revealed to the reader yet, so we hide it.
    const { text, scenarioSessionId } = this.props.message;
    return (
      <View style={[eventCardSurface, { borderRadius: 17, padding: CHAT_BUBBLE_INSET }]}>
        <Txt color={C.muted}>{(!scenarioSessionId && text) || 'Сообщение'}</Txt>
      </View>
    );
  }
}
