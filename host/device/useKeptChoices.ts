import { useState } from 'react';
import { useUnfinished } from '@/platform/views/coveringWindows';
import { useApp, useDeviceValue } from '@/store/storeContext';
import { readDeviceJson } from './deviceValues';

/**
 * What somebody has chosen in a form and not saved yet. The device keeps it, so that the form has it again when it is
 * opened the next time, also after the phone has ended the application.
 *
 * @param restore picks what is still valid from what an earlier opening has stored, which may be anything
 * @param resumed what was chosen before the person tapped a notice, which closed the form
 */
export function useKeptChoices<Choices extends object>(
  key: string,
  restore: (kept: unknown) => Choices,
  resumed: Partial<Choices> = {},
) {
  const { deviceValues } = useApp();
  const [made, setMade] = useState(resumed);
  useUnfinished(() => Object.keys(made).length > 0);
  const choices: Choices = { ...restore(readDeviceJson(useDeviceValue(deviceValues, key))), ...made };
  return {
    choices,
    choose(changes: Partial<Choices>): void {
      const kept = restore(readDeviceJson(deviceValues.get(key)));
      deviceValues.set(key, JSON.stringify({ ...kept, ...made, ...changes }));
      setMade((now) => ({ ...now, ...changes }));
    },
    /** Removes the stored choices. The form that is open now goes on showing them until it closes. */
    forget(): void {
      setMade(choices);
      deviceValues.set(key, null);
    },
  };
}
