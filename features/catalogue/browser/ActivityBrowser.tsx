import { useRef, useState } from 'react';
import { ActivityBonusCelebration } from '@/features/activities/answers/ActivityBonusCelebration';
import type { QueueRequest } from '@/features/activities/browse/browseQueue';
import { ActivitySheet } from '@/features/activities/frame/ActivitySheet';
import { ActivityCategoryIntro } from '@/features/catalogue/intro/ActivityCategoryIntro';
import { useGameExit } from '@/features/games/common/useGameExit';
import { useCatalogue } from '@/host/state/useCatalogue';
import { useApp } from '@/store/storeContext';
import {
  ActivityAtHand,
  ActivityInteractionLock,
  ActivityInteractionLocked,
  ActivitySheetHost,
} from '@/ui/activity/activityContexts';
import { useModalMotion } from '@/ui/motion/useModalMotion';
import type { SheetCloseHandle } from '@/ui/sheet/useSheetClose';
import { ActivityCollectionPicker } from './ActivityCollectionPicker';
import { BrowserWindow } from './BrowserWindow';
import { DeckCards } from './DeckCards';
import { frameFields } from './frameFields';
import { useDeck } from './useDeck';

type Props = {
  request: QueueRequest & { serial: number };
  /** Called when the browser has left the screen. `onChosen` and `onMood` are called after it. */
  onClose: () => void;
  /** A date was proposed to the partner. */
  onChosen: () => void;
  /** The person wants to tell their mood. */
  onMood: () => void;
};

/** The deck of cards through which every activity of the catalogue is opened. */
export function ActivityBrowser(props: Props) {
  const { activePerson } = useApp().state;
  return <Deck key={`${props.request.serial}:${activePerson}`} {...props} />;
}

function Deck({ request, onClose, onChosen, onMood }: Props) {
  const { state } = useApp();
  const catalogue = useCatalogue();
  const motion = useModalMotion(true, true, false);
  const deck = useDeck(request, motion.exit, onClose);
  const { deal, view, introCategory, celebrating, close } = deck;

  const [drawing, setDrawing] = useState(false);
  const { beforeClose, confirmation } = useGameExit(drawing && view.card?.key === 'game:draw');
  const picker = useRef<SheetCloseHandle>(null);

  const layers = (
    <>
      {introCategory && (
        <ActivityCategoryIntro category={introCategory} onStart={deck.dismissCategoryIntro} />
      )}
      {deck.pickerOpen && (
        <ActivityCollectionPicker
          selectedId={view.collection?.id}
          closeHandle={picker}
          onClose={deck.closePicker}
          onSelect={(id) => picker.current?.dismiss(() => deck.switchTo(id))}
        />
      )}
      <ActivityBonusCelebration embedded visible={celebrating} onContinue={deck.endCelebration} />
    </>
  );
  return (
    <BrowserWindow
      motion={motion}
      layers={layers}
      covered={Boolean(introCategory) || celebrating}
      requestClose={celebrating ? deck.endCelebration : () => beforeClose(close)}
      onClose={onClose}
    >
      {/* These contexts surround `ActivitySheet`, since it draws the band at the bottom in which answers are given. */}
      <ActivityInteractionLock value={deck.setLocked}>
        <ActivityAtHand value={deck.hold}>
          <ActivitySheet
            {...catalogue.read(() => frameFields(state, deal.request, view))}
            embedded
            navigation={deck.navigation}
            beforeClose={beforeClose}
            onClose={() => close()}
          >
            {confirmation}
            <ActivityInteractionLocked value={deck.still}>
              <ActivitySheetHost value>
                <DeckCards deck={deck} onChosen={onChosen} onMood={onMood} onDrawing={setDrawing} />
              </ActivitySheetHost>
            </ActivityInteractionLocked>
          </ActivitySheet>
        </ActivityAtHand>
      </ActivityInteractionLock>
    </BrowserWindow>
  );
}
