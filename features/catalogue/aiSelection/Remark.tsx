import { Txt } from '@/ui/kit/Txt';
import { C } from '@/ui/tokens';

/** A line in muted colour, such as a hint or an error. Without a text it shows nothing. */
export function Remark({ text, alert }: { text?: string | false; alert?: boolean }) {
  if (!text) return null;
  return (
    <Txt role={alert ? 'alert' : undefined} color={C.muted}>
      {text}
    </Txt>
  );
}
