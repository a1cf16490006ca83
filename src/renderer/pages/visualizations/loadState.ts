import type { VisualizationError } from './readMessage.ts';

export type VisualizationOutcome =
  | { kind: 'rendered'; contentHeightPx: number }
  | { kind: 'failed'; reason: 'start-timeout' }
  | { kind: 'failed'; reason: 'script-error'; error: VisualizationError };

export type VisualizationLoad = { errors: readonly VisualizationError[] } & (
  | { kind: 'loading'; isOnScreen: boolean }
  | { kind: 'settling'; contentHeightPx: number }
  | { kind: 'settled'; outcome: VisualizationOutcome }
);

export type VisualizationLoadEvent =
  | { kind: 'on-screen'; isOnScreen: boolean }
  | { kind: 'height'; contentHeightPx: number }
  | { kind: 'error'; error: VisualizationError }
  | { kind: 'elapsed' };

const MOST_ERRORS = 10;

/** What the content itself has written to the console doesn't stop it. */
const isSignificant = ({ kind }: VisualizationError) => kind !== 'console';

export function reduceVisualizationLoad(
  load: VisualizationLoad,
  event: VisualizationLoadEvent,
): VisualizationLoad {
  const { errors } = load;
  if (load.kind === 'settled') return load;
  switch (event.kind) {
    case 'on-screen':
      return load.kind === 'loading' && load.isOnScreen !== event.isOnScreen
        ? { ...load, isOnScreen: event.isOnScreen }
        : load;
    case 'height': {
      const { contentHeightPx } = event;
      if (load.kind === 'settling')
        return load.contentHeightPx === contentHeightPx ? load : { ...load, contentHeightPx };
      const error = contentHeightPx === 0 ? errors.find(isSignificant) : undefined;
      return error
        ? { kind: 'settled', errors, outcome: { kind: 'failed', reason: 'script-error', error } }
        : { kind: 'settling', errors, contentHeightPx };
    }
    case 'error':
      if (errors.length < MOST_ERRORS) return { ...load, errors: [...errors, event.error] };
      return isSignificant(event.error)
        ? { ...load, errors: [...errors.slice(0, MOST_ERRORS - 1), event.error] }
        : load;
    case 'elapsed':
      if (load.kind === 'settling')
        return {
          kind: 'settled',
          errors,
          outcome: { kind: 'rendered', contentHeightPx: load.contentHeightPx },
        };
      return load.isOnScreen
        ? { kind: 'settled', errors, outcome: { kind: 'failed', reason: 'start-timeout' } }
        : load;
  }
}
