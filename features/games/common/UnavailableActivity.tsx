import { Button } from '@/ui/kit/Button';
import { Sheet } from '@/ui/sheet/Sheet';

/** For an id that leads nowhere any more. */
export function UnavailableActivity({ onClose }: { onClose: () => void }) {
  return (
    <Sheet visible full title="Активность недоступна" onClose={onClose}>
      <Button title="Закрыть" variant="secondary" onPress={onClose} />
    </Sheet>
  );
}
