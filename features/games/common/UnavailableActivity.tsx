import { Button } from '@/ui/kit/Button';
import { EmptyScreen } from '@/ui/kit/EmptyScreen';
import { Sheet } from '@/ui/sheet/Sheet';

/** Shown when the activity with the requested id no longer exists. */
export function UnavailableActivity({ onClose }: { onClose: () => void }) {
  return (
    <Sheet visible full title="Активность недоступна" onClose={onClose}>
      <EmptyScreen>
        <Button title="Закрыть" variant="secondary" onPress={onClose} />
      </EmptyScreen>
    </Sheet>
  );
}
