import type { ReviewInstructions } from '../../../contracts/host/desktopSettings.ts';
import { useAction } from '../actions/useAction.ts';
import { useClient } from '../useClient.tsx';

// LATER(general-settings): the settings' editor of the rules writes through this.
export function useAutoReviewInstructions() {
  const { autoReviewInstructions } = useClient();
  const { dispatch, isPending, pendingArgs, failure } = useAction((instructions: ReviewInstructions) =>
    autoReviewInstructions.setInstructions(instructions, { surface: 'settings' }),
  );
  return { setInstructions: dispatch, isPending, pendingInstructions: pendingArgs?.[0], failure };
}
