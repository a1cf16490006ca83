import { unknownVariant } from '../unknownVariant.ts';

/** Tells the engine's own writes from the reader's scrolling, and keeps one that had no element to go to. */
export type ProgrammaticScrollState =
  { kind: 'idle' } | { kind: 'awaiting-observation' | 'pending-bind'; targetScrollTopPx: number };

export type ProgrammaticScrollEvent =
  | { kind: 'bound-correction-requested' | 'unbound-correction-requested'; targetScrollTopPx: number }
  | { kind: 'write-applied' | 'clamp-observed'; observedScrollTopPx: number }
  | { kind: 'write-skipped' | 'scroll-observed' | 'user-input' | 'element-unbound' };

const idle: ProgrammaticScrollState = { kind: 'idle' };

export function nextProgrammaticScrollState(
  state: ProgrammaticScrollState,
  event: ProgrammaticScrollEvent,
): ProgrammaticScrollState {
  switch (event.kind) {
    case 'bound-correction-requested':
      return { kind: 'awaiting-observation', targetScrollTopPx: event.targetScrollTopPx };
    case 'unbound-correction-requested':
      return { kind: 'pending-bind', targetScrollTopPx: event.targetScrollTopPx };
    case 'write-applied':
      return state.kind === 'idle'
        ? idle
        : { kind: 'awaiting-observation', targetScrollTopPx: event.observedScrollTopPx };
    case 'clamp-observed':
      return { kind: 'awaiting-observation', targetScrollTopPx: event.observedScrollTopPx };
    case 'write-skipped':
      return idle;
    case 'scroll-observed':
      return state.kind === 'pending-bind' ? state : idle;
    case 'user-input':
      return state.kind === 'awaiting-observation' ? state : idle;
    case 'element-unbound':
      return state.kind === 'awaiting-observation' ? { ...state, kind: 'pending-bind' } : state;
    default:
      return unknownVariant('programmatic scroll event', event);
  }
}
