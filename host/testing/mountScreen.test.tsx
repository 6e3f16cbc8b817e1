import { fireEvent, screen } from '@testing-library/react-native';
import { useActivityDraft, useApp } from '@/store/storeContext';
import { chatMessage } from '@/store/testing/pairState';
import { Button } from '@/ui/kit/Button';
import { Txt } from '@/ui/kit/Txt';
import { mountScreen } from './mountScreen';

function Talk() {
  const { state, dispatch, toast } = useApp();
  const text = useActivityDraft('talk');
  const send = () => {
    dispatch({ type: 'MESSAGE', message: chatMessage({ text }) });
    dispatch({ type: 'QUESTION_DRAFT', person: 'me', key: 'talk', text: '' });
    toast('Отправлено');
  };
  return (
    <>
      <Txt>{state.messages.map(({ from, text }) => `${from}: ${text}`).join(', ')}</Txt>
      <Button title="Отправить" onPress={send} />
    </>
  );
}

test('a screen shows what it has done and what the partner answers', async () => {
  const app = await mountScreen(<Talk />, { deviceValues: { 'draft:talk': 'Чай?' } });
  fireEvent.press(screen.getByRole('button', { name: 'Отправить' }));
  app.partner({ type: 'MESSAGE', message: chatMessage({ id: 'm2', from: 'partner', text: 'Да' }) });

  expect(screen.getByText('me: Чай?, partner: Да')).toBeOnTheScreen();
  expect(screen.getByText('Отправлено')).toBeOnTheScreen();
  expect(app.toasts).toEqual(['Отправлено']);
  expect(app.actions.map(({ type }) => type)).toEqual(['MESSAGE', 'QUESTION_DRAFT']);
  expect(app.deviceValues.get('draft:talk')).toBeNull();
  expect(app.state().activePerson).toBe('me');
});
