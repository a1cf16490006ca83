import { realClock } from '../../../../foundation/clock.ts';
import type { Trelk } from '../diagramResult.ts';
import { loadOtherDiagramFont } from '../loadOtherDiagramFont.ts';
import { createWorkerEngine } from './workerEngine.ts';

const engine = createWorkerEngine(
  () => new Worker(new URL('./worker.ts', import.meta.url), { type: 'module' }),
  realClock,
);

export const render: Trelk['render'] = async (request) => {
  const font = await loadOtherDiagramFont();
  return engine.render({ ...request, ...(font && { font }) });
};
