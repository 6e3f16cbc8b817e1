import { type ComponentProps, useContext } from 'react';
import type { MomentSource } from '@/domain/records/moments';
import { hasSaved, momentContent, savedMomentFor } from '@/domain/space/moments';
import { OpenSavedMoment } from '@/host/tabs/openSavedMoment';
import { usePlace } from '@/platform/views/coveringWindows';
import { useApp } from '@/store/storeContext';
import { Button } from '@/ui/kit/Button';
import { MomentCapture } from './MomentCapture';

type Props = {
  source: MomentSource;
  active?: boolean;
  variant?: ComponentProps<typeof Button>['variant'];
  /** Opens the capture elsewhere, when the view around this button may go while somebody writes there. */
  onCapture?: () => void;
};

/** Under something that is over: saves it as a moment, and from then on leads to that moment. */
export function SaveMomentButton({ active = true, ...props }: Props) {
  const { activePerson } = useApp().state;
  return active ? <ActiveButton key={activePerson} {...props} /> : null;
}

function ActiveButton({ source, variant = 'secondary', onCapture }: Omit<Props, 'active'>) {
  const { state } = useApp();
  const openSavedMoment = useContext(OpenSavedMoment);
  const [capturing, setCapturing] = usePlace(`moment of ${JSON.stringify(source)}`, false);
  const content = momentContent(state, source);
  const saved = savedMomentFor(state, source);
  // A moment that only the partner has saved is still to be saved by this person.
  const own = saved && (content?.snapshot || hasSaved(state, saved)) ? saved : undefined;
  const isGame = source.kind === 'game';
  return (
    <>
      {content &&
        (own ? (
          <Button
            title="Открыть сохранённый момент"
            variant={variant}
            disabled={!openSavedMoment}
            onPress={() => openSavedMoment?.(own.id)}
          />
        ) : (
          <Button
            title={isGame ? 'Сохранить в моменты' : 'Сохранить момент'}
            icon={isGame ? 'camera' : undefined}
            variant={variant}
            onPress={onCapture ?? (() => setCapturing(true))}
          />
        ))}
      <MomentCapture visible={capturing} source={source} onClose={() => setCapturing(false)} />
    </>
  );
}
