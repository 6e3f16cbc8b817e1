import { relative } from 'node:path';
import type { ViewProps } from 'react-native';
import { viewFaults } from './viewRules';
import { workletFaults } from './workletRules';

// Runs in every screen test. A test has only one thread and draws nothing, so it would forgive what crashes a phone.
// Here each worklet and each view is looked at as it is made, and the test fails at its end.

const refusals = new Set<string>();

/** What a phone would have refused since the last call. */
export function takeRefusals(): string[] {
  const taken = [...refusals];
  refusals.clear();
  return taken;
}

// The worklet compiler assigns this field to every worklet, after its closure.
Object.defineProperty(Function.prototype, '__initData', {
  configurable: true,
  set(value: { code: string; location?: string }) {
    Object.defineProperty(this, '__initData', {
      value,
      writable: true,
      enumerable: true,
      configurable: true,
    });
    const { code, location } = value;
    if (!location || location.includes('/node_modules/')) return;
    for (const fault of workletFaults({ code, closure: this.__closure })) {
      refusals.add(`A worklet in ${relative('.', location)} ${fault}`);
    }
  },
});

type MakeElement = (type: unknown, props: ViewProps | null, ...rest: unknown[]) => unknown;

function watchElements(module: Record<string, MakeElement>, name: string): void {
  const make = module[name] as MakeElement;
  module[name] = (type, props, ...rest) => {
    if (typeof type === 'string' && props) for (const fault of viewFaults(type, props)) refusals.add(fault);
    return make(type, props, ...rest);
  };
}

watchElements(require('react'), 'createElement');
watchElements(require('react/jsx-runtime'), 'jsx');
watchElements(require('react/jsx-runtime'), 'jsxs');

afterEach(() => {
  const refused = takeRefusals();
  if (refused.length > 0) throw new Error(`A phone would refuse this:\n- ${refused.join('\n- ')}`);
});
