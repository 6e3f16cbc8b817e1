import { StyleSheet } from 'react-native';
import { extractLinkURLs } from '@/domain/links/linkPreview';
import type { ChatMessage } from '@/domain/records/dialogue';
import { LinkPreviews } from '@/features/space/links/LinkPreviews';
import { useApp } from '@/store/storeContext';

/** Cards for the links in a person's message. Their contents are stored with the message, for both partners. */
export function MessageLinkPreviews({ message }: { message: ChatMessage }) {
  const { from, scenarioSessionId, text } = message;
  // Most messages have no link, and shouldn't be drawn again with every change of the state.
  const linked = from !== 'system' && !scenarioSessionId && extractLinkURLs(text, 1).length > 0;
  return linked ? <Previews message={message} /> : null;
}

function Previews({ message }: { message: ChatMessage }) {
  const { state, dispatch } = useApp();
  const person = state.activePerson;
  const { id, text, notificationFor, linkPreviews } = message;
  if (notificationFor && notificationFor !== person) return null;
  return (
    <LinkPreviews
      text={text}
      initial={linkPreviews}
      onPreview={(preview) => dispatch({ type: 'MESSAGE_LINK_PREVIEW', id, text, person, preview })}
      style={styles.previews}
    />
  );
}

const styles = StyleSheet.create({ previews: { marginHorizontal: 8, marginBottom: 8 } });
