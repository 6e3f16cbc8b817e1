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
  /** Opens `MomentCapture` outside this button, for places where the button may disappear while somebody is writing. */
  onCapture?: () => void;
};

/** Stands below something that two have finished, such as a game. Saves it as a moment, and later opens that moment. */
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
  // If only the partner has saved the moment, this person can still add their own answer and photos to it.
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
