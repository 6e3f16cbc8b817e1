import { Button } from '@/ui/kit/Button';
import { EmptyScreen } from '@/ui/kit/EmptyScreen';
import { Sheet } from '@/ui/sheet/Sheet';

/** For an id that leads nowhere any more. */
export function UnavailableActivity({ onClose }: { onClose: () => void }) {
  return (
    <Sheet visible full title="Активность недоступна" onClose={onClose}>
      <EmptyScreen>
        <Button title="Закрыть" variant="secondary" onPress={onClose} />
      </EmptyScreen>
    </Sheet>
  );
}
