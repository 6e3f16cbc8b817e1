/*
 * Checks for a newer build when the application becomes active, reports a find through
 * `onAvailable`, and offers to start it in a sheet that opens when the owner sets `visible`.
 */
import { useEffect, useState } from 'react';
import { findNewVersion } from '@/platform/build/newVersion';
import { watchLifecycle } from '@/platform/running/lifecycle';
import { useLatest } from '@/platform/running/useLatest';
import { Button } from '@/ui/kit/Button';
import { Sheet } from '@/ui/sheet/Sheet';

type Props = { visible: boolean; onClose: () => void; onAvailable: (available: boolean) => void };

/** Looks for a newer build whenever the person comes back, until it has found one and offered it. */
export function NewVersionNotice({ visible, onClose, onAvailable }: Props) {
  const [version, setVersion] = useState<{ start(): void }>();
  const report = useLatest(onAvailable);
  useEffect(() => {
    if (version) return;
    return watchLifecycle(async (state) => {
      // A failed check counts as nothing found, so the next return to the application tries again.
      const found = state === 'active' && (await findNewVersion().catch(() => undefined));
      if (!found) return;
      setVersion(found);
      report(true);
    });
  }, [version, report]);

  // Closing withdraws the report of a new version, and `onReturn` makes it again. The found
  // version itself is kept.
  const close = () => {
    report(false);
    onClose();
  };
  return (
    <Sheet visible={visible} title="Kerno обновился" onClose={close} onReturn={() => onAvailable(true)}>
      <Button prominent title="Открыть новую версию" onPress={() => version?.start()} />
    </Sheet>
  );
}
