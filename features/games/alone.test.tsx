/*
 * Checks that a person without a partner who asks to play on two phones is shown the way to an
 * invitation, and that nothing begins.
 */
import { fireEvent, screen } from '@testing-library/react-native';
import { alone } from '@/cloud/testing/accountSnapshot';
import { mountScreen } from '@/host/testing/mountScreen';
import { GameScreen } from './GameScreen';

const press = (name: string) => fireEvent.press(screen.getByRole('button', { name }));

test.each(['tic-tac-toe', 'guess-game'])(
  'who has no partner yet is led to one before playing %s on two phones',
  async (id) => {
    const app = await mountScreen(<GameScreen id={id} onClose={() => {}} />, {
      account: alone,
      reducedMotion: true,
    });
    press('Играть с двух устройств');
    expect(screen.getByText(/прими приглашение партнёра/)).toBeOnTheScreen();
    // The offer to play for a wish must not open either, since there is nobody to receive it.
    expect(screen.queryByText('Сыграем на желание?')).toBeNull();
    expect(app.actions).toEqual([]);
  },
);
