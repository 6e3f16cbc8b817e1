import { useEffect, useState } from 'react';
import { uptime } from '@/domain/base/clocks';

/** Counts the seconds until something may be done again. */
export function useCooldown(milliseconds: number) {
  const [end, setEnd] = useState(0);
  const [now, setNow] = useState(0);
  const left = Math.max(0, end - now);

  useEffect(() => {
    if (left === 0) return;
    const timer = setTimeout(() => setNow(uptime()), Math.min(1000, left));
    return () => clearTimeout(timer);
  }, [left]);

  const start = () => {
    const time = uptime();
    setNow(time);
    setEnd(time + milliseconds);
  };
  return { seconds: Math.ceil(left / 1000), start };
}
