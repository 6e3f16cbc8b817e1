import { journey } from '@/e2e/harness/journey';
import { reopen } from '@/e2e/harness/people';
import { messages, openDialogue, write } from '@/e2e/steps/dialogue';
import { beginNote, openShelf } from '@/e2e/steps/space';

journey(
  'what somebody is writing goes along when a new partner comes to them',
  async ({ newPair, expectError }) => {
    // Her phone still asks for the pair in which she was.
    expectError(/status of 400/);
    const [{ anna, boris }, { boris: gleb }] = [await newPair(), await newPair()];
    const leave = async ({ call }: typeof boris) => {
      const plan = await call('account_action_preview');
      await call('account_action', { ...plan, action: 'leave', word: 'покинуть', requestId: 'leave' });
    };
    // She has a past, which stays aside.
    await boris.say('Пока');
    await anna.say('Пока');
    await Promise.all([leave(boris), leave(gleb)]);
    const { code } = await anna.call('invite_create');

    const hers = await anna.openPhone();
    await anna.goOffline();
    await openDialogue(hers);
    await write(hers, 'Жду тебя');
    await messages(hers, 'Жду тебя').waitFor();
    await hers.keyboard.press('Escape');
    await openShelf(hers, 'Заметки');
    await beginNote(hers, 'Список на море');
    await gleb.call('invite_accept', { code });
    await anna.goOnline();

    await openShelf(hers, 'Заметки');
    await hers.getByRole('button', { name: 'Открыть запись Список на море' }).waitFor();
    await reopen(hers);
    await openDialogue(hers);
    await messages(hers, 'Жду тебя').waitFor();
  },
);
