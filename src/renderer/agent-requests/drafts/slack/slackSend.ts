import { withoutAbsent } from '../../../../foundation/withoutAbsent.ts';
import type { PostedDraftOf } from '../../../client/entries/draftEntry.ts';
import type { DraftSend } from '../restoreDraftEdits.ts';

export function slackSendOf(
  { draft, verified }: PostedDraftOf<'slack-draft'>,
  body = draft.body,
): DraftSend | null {
  if (body.trim() === '') return null;
  const confirmed = withoutAbsent({
    workspace: verified?.workspace ?? draft.workspace,
    thread: verified?.thread ?? draft.thread,
  });
  return { draft: { type: 'slack-draft', draft: { ...confirmed, target: draft.target, body } } };
}
