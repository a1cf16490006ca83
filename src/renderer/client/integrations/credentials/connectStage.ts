import { type CellView, createCell } from '../../../../foundation/resources/cell.ts';
import type { Debounced, DebouncePolicy } from '../../../../foundation/timing/debounce.ts';

/** How far a new connection has come; null while nothing is being connected. */
export type ConnectStage = 'checking' | 'connected' | null;

export interface ConnectStageHolder {
  stages: CellView<ConnectStage>;
  set(stage: ConnectStage): void;
  /** Shows the success for a moment, and then goes on. Any other stage that comes first calls that off. */
  holdConnected(done: () => void): void;
}

export function createConnectStageHolder(policy: DebouncePolicy): ConnectStageHolder {
  const stages = createCell<ConnectStage>(null);
  let dwell: Debounced<[]> | null = null;
  const set = (stage: ConnectStage) => {
    dwell?.dispose();
    dwell = null;
    stages.set(stage);
  };
  return {
    stages,
    set,
    holdConnected(done) {
      set('connected');
      dwell = policy.wrap(() => {
        dwell = null;
        done();
      });
      dwell();
    },
  };
}
