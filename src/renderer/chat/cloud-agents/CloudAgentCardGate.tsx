import type { ReactNode } from 'react';
import { lazyModule } from '../../platform/lazyModule.tsx';

const cardKit = lazyModule(() => import('./card-kit/cardKit.tsx'));
export type CardKit = typeof import('./card-kit/cardKit.tsx');

export interface CloudAgentCardGateProps {
  pendingHeightPx: number;
  children(kit: CardKit): ReactNode;
}

/** Most conversations know no cloud agents, so their cards' parts load on first use. */
export function CloudAgentCardGate({ pendingHeightPx, children }: CloudAgentCardGateProps) {
  const kit = cardKit.useModule();
  return kit ? children(kit) : <div aria-busy data-row-placeholder style={{ height: pendingHeightPx }} />;
}
