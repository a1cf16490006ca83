import { useEffect } from 'react';
import { useAction } from '../../../client/actions/useAction.ts';
import { useExposedGate } from '../../../client/experiments/featureGates.ts';
import { sendPromptWithEffects } from '../../../client/send/sendPrompt.ts';
import { useClient } from '../../../client/useClient.tsx';
import { useTexts } from '../../../platform/messages/useTranslate.ts';
import { useStore } from '../../../platform/stores/useStoreSelector.ts';
import { Button } from '../../../platform/ui-kit/buttons/Button.tsx';
import { useSettingsPresentation } from '../../../settings-rows/presentation.tsx';
import { SettingLine } from '../../../settings-rows/SettingLine.tsx';
import { text } from './messages.ts';
import { buildUsageReviewRequest, usageReviewTarget } from './usageReview.ts';

/** Has the user's own Bot look into the usage, in its chat. */
export function UsageReviewRow() {
  const texts = useTexts();
  const { say } = texts;
  const client = useClient();
  const { close } = useSettingsPresentation();
  const isOn = useExposedGate('tamb_usage_review');
  const { agents } = useStore(client.roster.snapshots);
  const main = useStore(client.mainAgent.snapshots);
  useEffect(() => client.mainAgent.load(), [client]);
  const target = usageReviewTarget({
    agents: agents.rows,
    mainAgentId: main.kind === 'known' ? main.agentId : null,
    selectedAgentId: client.selection.readCurrentAgentId(),
  });
  const review = useAction(async (agentId: string) => {
    const account = client.accountScope();
    await sendPromptWithEffects(client, { agentId, ...buildUsageReviewRequest(texts) });
    if (account.aborted) return;
    client.selection.select(agentId, { sessionId: '' });
    close();
  });
  if (!isOn || !target) return null;
  return (
    <SettingLine
      label={say(text.reviewTitle)}
      description={say(text.reviewDetail)}
      failure={review.failure !== null && say(text.reviewNotSent)}
    >
      <Button isPending={review.isPending} onClick={() => review.dispatch(target.id)}>
        {say(text.reviewButton)}
      </Button>
    </SettingLine>
  );
}
