import { Txt } from '@/ui/kit/Txt';
import { C } from '@/ui/tokens';

export function Remark({ text, alert }: { text?: string | false; alert?: boolean }) {
  if (!text) return null;
  return (
    <Txt role={alert ? 'alert' : undefined} color={C.muted}>
      {text}
    </Txt>
  );
}
