/*
 * Opens the guided practice over a page with a single button, inside a made-up pair. One close
 * function serves both as the screen's onClose and as the value of OpenDialogueMessage, so either
 * way out unmounts the screen.
 */
import { useState } from 'react';
import { MadeUpPair } from '@/e2e/gallery/MadeUpPair';
import { Showcase } from '@/e2e/gallery/Showcase';
import { GuidedPracticeScreen } from '@/features/activities/practice/GuidedPracticeScreen';
import { OpenDialogueMessage } from '@/host/tabs/openDialogueMessage';
import { Button } from '@/ui/kit/Button';

/** The calm practice, to which no tab leads yet. */
export default function Practice() {
  const [open, setOpen] = useState(false);
  const close = () => setOpen(false);
  return (
    <MadeUpPair>
      <OpenDialogueMessage value={close}>
        <Showcase>
          <Button title="Успокоиться после ссоры" onPress={() => setOpen(true)} />
        </Showcase>
        {open && <GuidedPracticeScreen onClose={close} />}
      </OpenDialogueMessage>
    </MadeUpPair>
  );
}
