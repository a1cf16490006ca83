import { type DraftingMode, useDraftingMode } from './useDraftingMode.ts';
import { useAction } from '../../client/actions/useAction.ts';
import { draftButtons } from '../../chat/answers/messages.ts';
import { ClientError } from '../../../foundation/resources/clientFailure.ts';
import { useShowToast } from '../../client/notices/Toasts.tsx';
import { useClient } from '../../client/useClient.tsx';
import { KitSelect } from '../../platform/app-kit/fields/KitSelect.tsx';
import { captureError } from '../../platform/errorReports.ts';
import { useTranslate } from '../../platform/messages/useTranslate.ts';
import { text } from './messages.ts';

/** Whether this Bot shows its messages as drafts at all. */
export function DraftingModeControl({ agentId }: { agentId: string }) {
  const say = useTranslate();
  const showToast = useShowToast();
  const save = useAction(useClient().roster.setAgentDraftingDisabled);
  const mode = useDraftingMode(agentId);
  if (!mode) return null;

  async function choose(chosen: DraftingMode | null) {
    if (!chosen || chosen === mode) return;
    try {
      await save.run(agentId, chosen === 'disable-drafts');
    } catch (error) {
      if (!(error instanceof ClientError)) captureError(error, { area: 'drafting-mode' });
      showToast({ kind: 'error', text: say(text.modeNotSaved) });
    }
  }
  return (
    <KitSelect<DraftingMode>
      ariaLabel={say(text.draftingMode)}
      variant="ghost"
      value={mode}
      options={[
        { value: 'needs-approval', label: say(draftButtons.needsApproval) },
        {
          value: 'disable-drafts',
          label: say(draftButtons.disableDrafts),
          description: say(text.disableDraftsHint),
        },
      ]}
      onValueChange={(chosen) => void choose(chosen)}
    />
  );
}
