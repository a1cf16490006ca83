import type { Handle } from '../../../foundation/clock.ts';
import { createDelayPolicy } from '../../../foundation/timing/delay.ts';
import { reportOutcome } from '../../platform/errorReports.ts';
import type { PanelHost } from './openPanel.ts';

/** As often as a composer stores its draft. */
const typingPause = createDelayPolicy({ name: 'desktop-panel-typing', delayMs: 400 });

/** What stands in the field goes to the host while the user types: the page may end at any time. */
export function createPanelWords(field: HTMLTextAreaElement, host: Pick<PanelHost, 'keepWords'>) {
  let agentId: string | null = null;
  let typing: Handle | null = null;
  const commit = () => {
    if (!typing) return;
    typing.dispose();
    typing = null;
    if (agentId !== null) reportOutcome('desktop-panel', host.keepWords({ agentId, words: field.value }));
  };
  return {
    commit,
    noteTyping() {
      typing ??= typingPause.arm(commit);
    },
    /** Each Bot has words of its own. */
    turnTo(next: string, words: string) {
      commit();
      agentId = next;
      field.value = words;
    },
  };
}
