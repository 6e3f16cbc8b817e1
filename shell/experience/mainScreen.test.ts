import { createMainScreen, dialogueUncovered, shownTab } from './mainScreen';

const open = () => createMainScreen(() => {});
const where = ({ view }: ReturnType<typeof open>) => [view().tab, shownTab(view())];

test('the dialogue leads back to where it was opened, or to the tab that was chosen meanwhile', () => {
  const screen = open();
  screen.selectTab('play');
  screen.selectTab('chat');
  expect(where(screen)).toEqual(['chat', 'play']);
  screen.selectTab('chat');
  expect([...where(screen), screen.view().backRequest]).toEqual(['chat', 'play', 0]);
  screen.selectTab('space');
  expect([...where(screen), screen.view().backRequest]).toEqual(['chat', 'space', 1]);
  screen.finishChatBack();
  expect(where(screen)).toEqual(['space', 'space']);
  expect(screen.view().visitedTabs).toEqual(['games', 'play', 'chat', 'space']);
});

test('the back key leads out of the dialogue first, and then to the first tab', () => {
  const screen = open();
  screen.selectTab('space');
  screen.selectTab('chat');
  screen.goBack();
  expect(screen.view()).toMatchObject({ tab: 'chat', backRequest: 1 });
  screen.finishChatBack();
  screen.goBack();
  expect(where(screen)).toEqual(['games', 'games']);
});

test('a dialogue that was not pulled far enough leaves everything as it was', () => {
  const screen = open();
  screen.selectTab('play');
  screen.pullDialogue();
  expect(dialogueUncovered(screen.view())).toBe(false);
  screen.letDialogueGo();
  expect(where(screen)).toEqual(['play', 'play']);
  screen.pullDialogue();
  screen.keepDialogue();
  expect(dialogueUncovered(screen.view())).toBe(true);
});

test('what made way comes back where it was open: after the dialogue, or over it', async () => {
  jest.useFakeTimers();
  const finished = new Set<string>();
  let open: string | undefined;
  const screen = createMainScreen(() => {}, {
    any: () => open !== undefined,
    putAway() {
      const name = open;
      open = undefined;
      const openAgain = () => {
        if (name && !finished.has(name)) open = name;
      };
      return name ? [openAgain] : [];
    },
  });
  const goBack = () => {
    screen.goBack();
    jest.runAllTimers();
    return [open, screen.view().backRequest];
  };
  open = 'answer';
  screen.openDialogue();
  open = 'drawing';
  screen.openNewest();
  expect(goBack()).toEqual(['drawing', 0]);

  screen.closeOverlays(true);
  screen.change({ dateId: 'date' });
  expect(open).toBeUndefined();
  screen.close('dateId');
  expect(open).toBe('drawing');

  screen.openNewest();
  finished.add('drawing');
  expect(goBack()).toEqual([undefined, 1]);
  screen.finishChatBack();
  expect(open).toBe('answer');

  // Something is closed on the way to the dialogue.
  screen.closeOverlays(true);
  finished.add('wish');
  open = 'wish';
  screen.change({ dateId: 'date' });
  screen.close('dateId');
  screen.openDialogue();
  await Promise.resolve();
  expect(open).toBeUndefined();
  screen.finishChatBack();
  expect(open).toBe('answer');
  jest.useRealTimers();
});
