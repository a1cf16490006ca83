import type { PublishDecision, PublishProposal } from '../../contracts/coordinator/cloudAgents.ts';
import { useAlert } from '../client/notices/useAlert.ts';
import { useTexts } from '../platform/messages/useTranslate.ts';
import { text } from './messages.ts';
import { refusalTextOf } from './publishStatus.ts';

export interface PublishedAppView {
  proposal: Pick<PublishProposal, 'slug'>;
  unpublishApp(): Promise<PublishDecision>;
}

/** Asks before an app goes offline. */
export function useUnpublishConfirm({ proposal, unpublishApp }: PublishedAppView): () => void {
  const texts = useTexts();
  const { say } = texts;
  const { raise } = useAlert();
  return () =>
    void raise({
      kind: 'confirm',
      title: say(text.unpublishTitle, { name: proposal.slug }),
      description: say(text.unpublishText),
      confirmLabel: say(text.unpublish),
      pendingLabel: say(text.unpublishing),
      cancelLabel: say(text.cancel),
      destructive: true,
      async perform() {
        const answer = await unpublishApp().catch(() => null);
        if (!answer) return say(text.actionFailed);
        return answer.kind === 'refused' ? refusalTextOf(answer, texts) : null;
      },
    });
}
