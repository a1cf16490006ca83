import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';
import { lazy } from '../lazy.ts';

const getCollector = lazy((): (() => void) => {
  setFlagsFromString('--expose-gc');
  return runInNewContext('gc');
});

/** Buffers hardly weigh on the heap, so the engine lets some 60 MB of dead ones pile up before it looks. */
export const collectGarbage = (): void => getCollector()();
