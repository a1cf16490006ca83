import { lazy } from '../../../foundation/lazy.ts';
import { countersFrom, type LivenessCounters } from '../stallDetector.ts';
import { intercept, sizeOf } from './client.ts';

let counters: LivenessCounters | null = null;
let heldButtons = 0;

function count(proceed: () => void, name: keyof LivenessCounters, amount = 1): void {
  if (counters) counters[name] += amount;
  proceed();
}

const listen = lazy(() =>
  Promise.all([
    intercept('sendKey', (proceed, _session, _key, isDown) => count(proceed, 'keys', isDown ? 1 : 0)),
    intercept('sendPointer', (proceed, _session, _x, _y, buttons) => {
      const isPress = (buttons & ~heldButtons) !== 0;
      heldButtons = buttons;
      count(proceed, isPress ? 'clicks' : 'moves');
    }),
    intercept('draw', (proceed) => count(proceed, 'drawOps')),
    intercept('receive', (proceed, _session, data) => count(proceed, 'inBytes', sizeOf(data))),
  ]),
);

export async function installBeacon(): Promise<void> {
  counters = countersFrom(() => 0);
  await listen();
}

export const readBeacon = (): LivenessCounters | null => counters;
export const removeBeacon = (): void => void (counters = null);
