import type { UpdateStatus } from '../../contracts/host/updateStatus.ts';
import type { CellView } from '../../foundation/resources/cell.ts';
import { type ReadState, shownValue } from '../../foundation/resources/readState.ts';
import type { UpdatePromptReporter } from '../client/preferences/updatePrompt.ts';
import { blockerPromptOf, footerPillPromptOf } from './promptFacts.ts';

interface WatchDeps {
  updatePrompt: Pick<UpdatePromptReporter, 'reportShown'>;
  updateStatus: CellView<ReadState<UpdateStatus>>;
  /** False while no pill shows, whatever the status. */
  hasPill: boolean;
}

/** Reports what pill and cover show, for as long as the window is open. */
export function watchUpdatePromptsShown({ updatePrompt, updateStatus, hasPill }: WatchDeps): () => void {
  const report = () => {
    const status = shownValue(updateStatus.get());
    const pill = hasPill && footerPillPromptOf(status);
    const blocker = blockerPromptOf(status);
    if (pill) updatePrompt.reportShown({ surface: 'footer_pill', ...pill });
    if (blocker) updatePrompt.reportShown({ surface: 'blocker', ...blocker });
  };
  report();
  return updateStatus.subscribe(report);
}
