import type { RuntimePin } from '../../../foundation/frames/canvasFrame.ts';
import {
  VISUALIZATION_RUNTIMES,
  type VisualizationRuntime,
} from '../../../foundation/frames/visualizationFrame.ts';
import { createDelayPolicy } from '../../../foundation/timing/delay.ts';
import { hear, tell } from './talk.ts';

/** The page may have to read the libraries first. */
const patience = createDelayPolicy({ name: 'canvas-runtimes', delayMs: 5000 });

function run(source: string): Promise<void> {
  const address = URL.createObjectURL(new Blob([source], { type: 'text/javascript' }));
  return new Promise((resolve) => {
    const end = () => {
      URL.revokeObjectURL(address);
      resolve();
    };
    const script = Object.assign(document.createElement('script'), {
      src: address,
      onload: end,
      onerror: end,
    });
    document.head.append(script);
  });
}

/** A shared canvas that only works with the builds that it was made with. */
export interface PinnedRuntimes {
  pins: readonly RuntimePin[];
  shareId: string;
}

/** Gets the libraries that the canvas draws with. Without them it mounts all the same. */
export function loadRuntimes(wanted: readonly VisualizationRuntime[] | PinnedRuntimes): Promise<void> {
  const names =
    'pins' in wanted
      ? VISUALIZATION_RUNTIMES.filter((known) => wanted.pins.some(({ name }) => name === known))
      : wanted;
  if (names.length === 0) return Promise.resolve();
  return new Promise((resolve) => {
    const finish = () => {
      stopListening();
      timer.dispose();
      resolve();
    };
    const timer = patience.arm(finish);
    const load = async (texts: Partial<Record<string, unknown>>) => {
      const scripts = names.map((name) => texts[name]).filter((text) => typeof text === 'string');
      if (scripts.length < names.length) return;
      timer.dispose();
      for (const script of scripts) await run(script);
    };
    const stopListening = hear('runtimes', ({ outcome, sources }) => {
      stopListening();
      const isLoaded = outcome === 'loaded' && typeof sources === 'object' && sources !== null;
      void load(isLoaded ? (sources as Record<string, unknown>) : {}).then(finish);
    });
    tell('runtimes-request', { runtimes: names, ...('pins' in wanted && wanted) });
  });
}
