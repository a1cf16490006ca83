import type { UpdateStatus } from '../../contracts/host/updateStatus.ts';
import { type PromptFacts, promptFactsOf } from '../client/preferences/updatePrompt.ts';

/** What the cover over a refused version says. */
export function blockerPromptOf(status: UpdateStatus | undefined): PromptFacts | null {
  if (!status?.isBelowMinimumVersion) return null;
  return status.manualUpdate?.kind === 'package' ? { kind: 'check' } : promptFactsOf(status.state);
}

/** What the pill in the sidebar's foot says. The cover would lie over it. */
export function footerPillPromptOf(status: UpdateStatus | undefined): PromptFacts | null {
  if (!status || status.isBelowMinimumVersion) return null;
  return ['downloading', 'staging', 'ready', 'move-required'].includes(status.state.type)
    ? promptFactsOf(status.state)
    : null;
}
