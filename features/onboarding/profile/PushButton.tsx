import { Button } from '@/ui/kit/Button';
import { ProblemLine } from './ProblemLine';
import type { PushAttempt } from './usePushAttempt';

/** The button that turns notifications on, with what went wrong below it. */
export function PushButton({ title, attempt }: { title: string; attempt: PushAttempt }) {
  const { busy, done, problem, start } = attempt;
  return (
    <>
      <Button
        variant="secondary"
        icon="bell"
        title={busy ? 'Подключаем…' : done ? 'Уведомления включены' : title}
        disabled={busy || done}
        onPress={start}
      />
      <ProblemLine text={problem} />
    </>
  );
}
