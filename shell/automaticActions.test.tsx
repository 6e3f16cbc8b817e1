/*
 * Mounts components that dispatch an action by themselves, and checks that each does so once, even
 * when the server answers several times with an unchanged state.
 */
import { mountScreen } from '@/host/testing/mountScreen';
import { chatMessage, pairState } from '@/store/testing/pairState';
import { AiPreferencesDefaults } from './AiPreferencesDefaults';
import { useDialogueUnread } from './navigation/useDialogueUnread';

function Dialogue() {
  useDialogueUnread(true);
  return null;
}

test.each([
  ['AI_PREFERENCES', <AiPreferencesDefaults confirmed key="consent" />],
  ['CHAT_READ', <Dialogue key="dialogue" />],
])('%s is not repeated for a server that answers without taking it', async (type, screen) => {
  const state = pairState({ aiSelectionAvailable: true, messages: [chatMessage({ from: 'partner' })] });
  const app = await mountScreen(screen, { state });
  // Every answer is a new object with the old contents, as from a server that hasn't taken the
  // action.
  for (let answer = 0; answer < 3; answer += 1) app.serverSays({ ...state });
  expect(app.actions.map((action) => action.type)).toEqual([type]);
});
