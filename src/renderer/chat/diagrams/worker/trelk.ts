import { realClock } from '../../../../foundation/clock.ts';
import { createWorkerEngine } from './workerEngine.ts';

export const { render } = createWorkerEngine(
  () => new Worker(new URL('./worker.ts', import.meta.url), { type: 'module' }),
  realClock,
);
