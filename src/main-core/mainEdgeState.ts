import type { MainEdgeState } from '../contracts/host/bootSnapshot.ts';

export interface MainEdge {
  read(): MainEdgeState;
  markServed(): void;
}

export function createMainEdgeState(tellPages: () => void): MainEdge {
  let state: MainEdgeState = 'starting';
  return {
    read: () => state,
    markServed() {
      if (state === 'served') return;
      state = 'served';
      tellPages();
    },
  };
}
