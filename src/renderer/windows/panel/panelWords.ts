import type { Handle } from '../../../foundation/clock.ts';
import { createDelayPolicy } from '../../../foundation/timing/delay.ts';
import { reportOutcome } from '../../platform/errorReports.ts';
import type { PanelHost } from './openPanel.ts';

/** As often as a composer stores its draft. */
const typingPause = createDelayPolicy({ name: 'desktop-panel-typing', delayMs: 400 });

/**
 * What stands in the field goes to the host while the user types: the page may end at any time, and isn't asked
 * before. So what was pasted goes there at once, and only what follows within a moment waits.
 */
export function createPanelWords(field: HTMLTextAreaElement, host: Pick<PanelHost, 'keepWords'>) {
  let agentId: string | null = null;
  let typing: Handle | null = null;
  let isBehind = false;
  const keep = () => {
    isBehind = false;
    if (agentId !== null) reportOutcome('desktop-panel', host.keepWords({ agentId, words: field.value }));
  };
  const commit = () => {
    typing?.dispose();
    typing = null;
    if (isBehind) keep();
  };
  return {
    commit,
    noteTyping() {
      isBehind = true;
      if (typing) return;
      keep();
      typing = typingPause.arm(commit);
    },
    /** Each Bot has words of its own. */
    turnTo(next: string, words: string) {
      commit();
      agentId = next;
      field.value = words;
    },
  };
}
