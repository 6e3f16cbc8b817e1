import { Component, type ReactNode } from 'react';
import { View } from 'react-native';
import { reportDiagnostic } from '@/cloud/analytics/deviceDiagnostics';
import type { ChatMessage } from '@/domain/records/dialogue';
import { CHAT_BUBBLE_INSET, eventCardSurface } from '@/features/dialogue/bubbles/messageLook';
import { Txt } from '@/ui/kit/Txt';
import { C } from '@/ui/tokens';

type Props = { message: ChatMessage; children: ReactNode };
type State = { message?: ChatMessage; failed: boolean };

/** A message that can't be drawn shows its words, and can still be deleted. The others don't notice. */
export class MessageBoundary extends Component<Props, State> {
  override state: State = { failed: false };

  /** Once it has changed, it gets another try. */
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
    // What is stored with the message of a session may be an answer that isn't open yet.
    const { text, scenarioSessionId } = this.props.message;
    return (
      <View style={[eventCardSurface, { borderRadius: 17, padding: CHAT_BUBBLE_INSET }]}>
        <Txt color={C.muted}>{(!scenarioSessionId && text) || 'Сообщение'}</Txt>
      </View>
    );
  }
}
